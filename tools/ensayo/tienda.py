"""What the trials of the real program share: an invented shop with a screen and a port of its own, and its phones."""
import contextlib, ctypes, http.client, json, mmap, os, shutil, signal, socket, sqlite3, ssl, struct, subprocess, sys
import tempfile, time, unicodedata
from pathlib import Path

BUILD = Path(__file__).resolve().parents[2] / os.environ.get("BUILD", "build/release")
WIDTH, HEIGHT = 1366, 800
TLS = ssl._create_unverified_context()


def wait_until(what, holds, seconds=90, pause=0.01):
    end = time.monotonic() + seconds
    while not holds():
        assert time.monotonic() < end, f"waited in vain for {what}"
        time.sleep(pause)


def free_port():
    with socket.create_server(("127.0.0.1", 0)) as free:
        return free.getsockname()[1]


def squash(text):
    """Its letters and digits, so that neither blanks, line ends nor a misread accent count."""
    plain = unicodedata.normalize("NFD", text.casefold())
    return "".join(filter(str.isalnum, plain))


class Screen:
    """An X server whose picture can be read without asking anybody."""

    def __init__(self, folder):
        self.server = subprocess.Popen(
            ["Xvfb", "-displayfd", "1", "-ac", "-noreset", "-nocursor", "-fbdir", folder, "-screen", "0",
             f"{WIDTH}x{HEIGHT}x24"],
            stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True)
        self.name = ":" + self.server.stdout.readline().strip()
        with open(folder / "Xvfb_screen0", "rb") as file:
            self.picture = mmap.mmap(file.fileno(), 0, prot=mmap.PROT_READ)

    def column(self, x):
        """Red, green and blue of each of its points, from the top."""
        points = memoryview(self.picture)[-4 * WIDTH * HEIGHT:].cast("I")[x::WIDTH].tobytes()
        return [(red, green, blue) for blue, green, red, _ in struct.iter_unpack("4B", points)]

    def count_red(self):
        """The points in the colour of the till's complaints."""
        return self.picture[-4 * WIDTH * HEIGHT:].count(bytes([38, 38, 190]))

    def says(self, *sentences):
        """Whether all of them can be read on it."""
        points = memoryview(self.picture)[-4 * WIDTH * HEIGHT:]
        grey = b"P5 %d %d 255\n" % (WIDTH, HEIGHT) + bytes(points[1::4])
        # On a busy machine, its threads would only wait for each other.
        read = subprocess.run(["tesseract", "-", "-", "-l", "spa", "--psm", "6"], input=grey, capture_output=True,
                              env=os.environ | {"OMP_THREAD_LIMIT": "1"}, check=True)
        self.text = read.stdout.decode()
        return all(squash(sentence) in squash(self.text) for sentence in sentences)

    def keep_picture(self, name="pantalla"):
        with tempfile.NamedTemporaryFile(prefix=f"tendora_{name}_", suffix=".xwd", delete=False) as file:
            file.write(self.picture)
            return file.name

    def close(self):
        self.server.terminate()
        self.server.wait()


def find_window(env):
    search = ["xdotool", "search", "--onlyvisible", "--name", "^Tendora$"]
    return subprocess.run(search, env=env, capture_output=True, text=True).stdout.strip()


def close_window(env):
    """As a window manager asks for it."""
    subprocess.run([sys.executable, __file__, find_window(env)], env=env, check=True)


def ask_to_close(window):
    x11, pointer, number = ctypes.CDLL("libX11.so.6"), ctypes.c_void_p, ctypes.c_long
    x11.XOpenDisplay.restype = pointer
    display = pointer(x11.XOpenDisplay(None))
    protocols, delete = (x11.XInternAtom(display, name, 0) for name in (b"WM_PROTOCOLS", b"WM_DELETE_WINDOW"))
    client_message = (number * 24)(33, 0, 0, 0, window, protocols, 32, delete)
    x11.XSendEvent(display, number(window), 0, number(0), client_message)
    x11.XCloseDisplay(display)


class Shop(contextlib.ExitStack):
    """`options` are those of tendora_tienda. The program runs from `start` on; all is cleared away at the end."""

    def __init__(self, *options):
        super().__init__()
        self.folder = Path(self.enter_context(tempfile.TemporaryDirectory(prefix="tendora_ensayo_")))
        self.data = self.folder / "datos"
        written = subprocess.check_output([BUILD / "tendora_tienda", self.data / "tendora.db", *options], text=True)
        self.staff = [(name.strip(), pin) for name, _, _, pin in (line.rsplit(maxsplit=3) for line in written.splitlines()[1:])]
        self.admin = self.staff[0]
        self.port = free_port()
        (self.data / "web").mkdir()
        (self.data / "web/config.toml").write_text(f'ip = "127.0.0.1"\npuerto = {self.port}\n')
        shutil.copy(BUILD / "tendora", self.folder)
        self.screen = Screen(self.folder)
        self.callback(self.screen.close)
        self.env = {"PATH": os.environ["PATH"], "HOME": str(self.folder), "LANG": "C.UTF-8",
                    "DISPLAY": self.screen.name, "LP_NUM_THREADS": "0"}
        self.till = self.user = None
        self.callback(self.kill)

    def belong_to(self, user):
        """From now on the program is that user's."""
        self.user = user
        subprocess.run(["chown", "-R", f"{user}:{user}", self.folder], check=True)

    def start(self):
        who = {"user": self.user, "group": self.user, "extra_groups": []} if self.user else {}
        self.till = subprocess.Popen([self.folder / "tendora"], env=self.env, **who)

    def close_window(self):
        close_window(self.env)
        assert self.till.wait(60) == 0

    def freeze(self):
        """Its window stays as it is at this instant."""
        self.till.send_signal(signal.SIGSTOP)
        assert self.till.returncode is None, f"the till ended by itself with {self.till.returncode}"
        os.waitid(os.P_PID, self.till.pid, os.WSTOPPED | os.WEXITED | os.WNOWAIT)

    def kill(self):
        if self.till:
            self.till.kill()
            self.till.wait()

    def answers(self, address="127.0.0.1"):
        with contextlib.suppress(OSError), socket.create_connection((address, self.port)):
            return True

    def open_books(self):
        return sqlite3.connect(f"file:{self.data}/tendora.db?mode=ro", uri=True, isolation_level=None, timeout=30)

    def ask(self, query, *values):
        with contextlib.closing(self.open_books()) as books:
            return books.execute(query, values).fetchall()

    def use(self, *words):
        """Real key events; the words are xdotool's."""
        subprocess.run(["xdotool", *words], env=self.env, check=True)


class Phone:
    """One connection. Phones that are given the same cookie share a session."""

    def __init__(self, shop, cookie=""):
        self.line = http.client.HTTPSConnection("127.0.0.1", shop.port, context=TLS, timeout=60)
        self.cookie = cookie

    def log_in(self, name, pin):
        self.do("/api/entrar", {"nombre": name, "nip": pin})
        return self

    def send(self, path, body=None, **headers):
        self.line.request("GET" if body is None else "POST", path, None if body is None else json.dumps(body),
                          {"content-type": "application/json", "cookie": self.cookie, **headers})

    def ask(self, path, body=None, **headers):
        self.send(path, body, **headers)
        reply = self.line.getresponse()
        self.cookie = reply.getheader("set-cookie", self.cookie).split(";")[0]
        return reply.status, reply.read().decode()

    def do(self, path, body=None, **headers):
        status, text = self.ask(path, body, **headers)
        assert status == 200, (path, body, status, text)
        return json.loads(text)


if __name__ == "__main__":
    ask_to_close(int(sys.argv[1]))
