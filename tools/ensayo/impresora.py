"""A network printer, and before it a CUPS of the shop's own with the queue "Tickets". Both begin switched off."""
import contextlib, signal, socket, subprocess, threading

from ensayo.tienda import free_port, wait_until


class Printer:
    def __init__(self, shop):
        self.shop, self.folder, self.port, self.papers = shop, shop.folder / "cups", free_port(), []
        cups = self.folder
        (cups / "conf").mkdir(parents=True)
        shop.folder.chmod(0o755)  # the part of CUPS that sends the bytes runs as another user
        (cups / "files.conf").write_text(
            f"ServerRoot {cups}/conf\nRequestRoot {cups}/spool\nCacheDir {cups}/cache\nStateDir {cups}/state\n"
            f"ErrorLog {cups}/log\nAccessLog /dev/null\nPageLog /dev/null\n")
        (cups / "cupsd.conf").write_text(
            f"Listen {cups}/socket\nBrowsing No\n<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n")
        (cups / "conf/printers.conf").write_text(
            f"<Printer Tickets>\nDeviceURI socket://127.0.0.1:{self.port}/?waiteof=false&snmp=false\n"
            "State Idle\nAccepting Yes\nErrorPolicy abort-job\n</Printer>\n")
        shop.env["CUPS_SERVER"] = f"{cups}/socket"

    def start_cups(self):
        cups = self.folder
        self.server = subprocess.Popen(["/usr/sbin/cupsd", "-f", "-c", cups / "cupsd.conf", "-s", cups / "files.conf"])
        self.shop.callback(self.server.wait)
        self.shop.callback(self.server.terminate)
        wait_until("CUPS", (cups / "socket").exists)

    def pause(self):
        subprocess.run(["cupsdisable", "Tickets"], env=self.shop.env, check=True)

    def resume(self):
        subprocess.run(["cupsenable", "Tickets"], env=self.shop.env, check=True)

    def switch_on(self):
        port = self.shop.enter_context(socket.create_server(("127.0.0.1", self.port)))

        def receive():
            with contextlib.suppress(OSError):
                while True:
                    with port.accept()[0] as job, job.makefile("rb") as paper:
                        self.papers.append(paper.read())
        threading.Thread(target=receive, daemon=True).start()

    def be_reachable(self, wanted):
        """Else every job fails at once."""
        path, hidden = self.folder / "socket", self.folder / "guardado"
        if wanted != path.exists():
            (hidden if wanted else path).rename(path if wanted else hidden)

    @contextlib.contextmanager
    def hanging(self):
        """CUPS takes calls and answers none."""
        self.server.send_signal(signal.SIGSTOP)
        try:
            yield
        finally:
            self.server.send_signal(signal.SIGCONT)

    def receipts(self):
        return sum(b"VENTA" in paper for paper in self.papers)
