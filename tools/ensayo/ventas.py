"""Selling at the till and from phones, and a book of those sales that is kept outside the program."""
import collections, contextlib, dataclasses, itertools, time, uuid

from ensayo.tienda import WIDTH, Phone, wait_until

Garment = collections.namedtuple("Garment", "id price letter")
Customer = collections.namedtuple("Customer", "id phone")
Line = collections.namedtuple("Line", "garment pieces price")


@dataclasses.dataclass
class Sale:
    lines: list
    customer: Customer | None
    card: int = 0
    wallet: int = 0
    key: str = ""  # a phone's
    ticket: int | None = None

    @property
    def total(self):
        return sum(line.pieces * line.price for line in self.lines)

    def rows(self):
        """All that the store must hold of it, as `read_rows` gives it."""
        cash = self.total - self.card - self.wallet
        wallet = [("compra", 0, self.total - self.wallet)] + [("uso", -self.wallet, 0)] * (self.wallet > 0)
        return {"sale": [(self.total, cash, self.card, self.wallet, self.customer and self.customer.id, "ok")],
                "lines": [(line.garment.id, line.pieces, line.price) for line in self.lines],
                "money": [paid for paid in [("efectivo", cash), ("tarjeta", self.card)] if paid[1]],
                "wallet": wallet if self.customer else []}


def read_rows(store, ticket):
    queries = {
        "sale": "SELECT total, cash-change_given, card, wallet_used, customer_id, status FROM sales WHERE id=?",
        "lines": "SELECT category_id, qty, price FROM sale_items WHERE sale_id=? ORDER BY id",
        "money": "SELECT method, amount FROM movements WHERE ref_id=? AND kind='venta' ORDER BY method",
        "wallet": "SELECT kind, amount, base FROM wallet WHERE sale_id=? AND kind<>'premio' ORDER BY kind"}
    return {name: store.execute(query, [ticket]).fetchall() for name, query in queries.items()}


class Book:
    """Made before the program's first start."""

    # What only sales change: the pieces on the shelves, less those that were received.
    STOCK = """SELECT id, stock - (SELECT IFNULL(SUM(pieces), 0) FROM stock_entries WHERE category_id=c.id)
               FROM categories c WHERE letter<>''"""
    TICKETS = """SELECT id FROM sales WHERE id>?1 UNION SELECT sale_id FROM sale_items WHERE sale_id>?1
                 UNION SELECT ref_id FROM movements WHERE ref_id>?1 AND kind='venta'
                 UNION SELECT sale_id FROM wallet WHERE sale_id>?1"""

    def __init__(self, shop):
        self.shop = shop
        self.garments = [Garment(*row) for row in shop.ask("SELECT id, price, letter FROM categories WHERE letter<>''")]
        self.customers = [Customer(*row) for row in shop.ask("SELECT id, phone FROM customers WHERE active LIMIT 20")]
        [(self.last_old_ticket,)] = shop.ask("SELECT MAX(id) FROM sales")
        self.stock = dict(shop.ask(self.STOCK))
        self.marks = itertools.count(300_01)
        self.sales = []

    def fill_wallets(self, phone):
        for customer in self.customers:
            gift = {"cliente": customer.id, "monto": 9_000_00, "nota": "Ensayo"}
            phone.do("/api/admin/monedero_ajustar", {"datos": gift, "motivo": "Ensayo"})

    def invent(self, dice):
        lines = [Line(garment, dice.randint(1, 3), garment.price)
                 for garment in dice.sample(self.garments, dice.randint(1, 3))]
        return Sale(lines, dice.choice([None, dice.choice(self.customers)]))

    def invent_for_phone(self, dice):
        sale = self.invent(dice)
        return dataclasses.replace(sale, card=sale.total, key=str(uuid.uuid4()))

    def invent_for_till(self, dice):
        """The price of its first line is that of no other sale: by it, its ticket is found."""
        sale = self.invent(dice)
        sale.lines[0] = sale.lines[0]._replace(price=next(self.marks))
        sale.card = dice.choice([0, dice.randint(1, 200_00)])
        sale.wallet = dice.randint(0, 5_00) if sale.customer else 0
        return sale

    def find_at_till(self, sale):
        found = self.shop.ask("SELECT sale_id FROM sale_items WHERE sale_id>? AND price=?", self.last_old_ticket,
                              sale.lines[0].price)
        return found[0][0] if found else None

    def enter(self, sale, ticket):
        assert ticket, f"shown as charged, but lost: {sale}"
        sale.ticket = ticket
        self.sales.append(sale)

    def compare(self, since=0):
        """While nobody sells: the store is sound, and holds these sales and no other. Those from `since` on, whole."""
        with contextlib.closing(self.shop.open_books()) as store:
            store.execute("BEGIN")
            verdict = store.execute("PRAGMA integrity_check").fetchall()
            assert verdict == [("ok",)], f"the file is damaged: {verdict[:3]}"
            ours = collections.Counter(sale.ticket for sale in self.sales)
            theirs = collections.Counter(ticket for ticket, in store.execute(self.TICKETS, [self.last_old_ticket]))
            assert not ours - theirs, f"shown as charged, but lost: tickets {list(ours - theirs)}"
            assert not theirs - ours, f"there twice, or never sold: {[read_rows(store, t) for t in theirs - ours]}"
            for sale in self.sales[since:]:
                rows = read_rows(store, sale.ticket)
                assert rows == sale.rows(), f"ticket {sale.ticket} is not whole: {rows} for {sale.rows()}"
            stock = self.stock.copy()
            for sale in self.sales:
                for line in sale.lines:
                    stock[line.garment.id] -= line.pieces
            stored = dict(store.execute(self.STOCK))
            assert stored == stock, f"the stock is {stored} for {stock}"


def charge_by_phone(phone: Phone, book, sale):
    """The witness is the answer 200."""
    lines = [{"categoria": line.garment.id, "piezas": line.pieces, "precio": line.price} for line in sale.lines]
    order = {"clave": sale.key, "lineas": lines, "total": sale.total, "nombre": "",
             "telefono": sale.customer.phone if sale.customer else ""}
    book.enter(sale, phone.do("/api/cobrar", order)["ticket"])


def pesos(cents):
    return f"{cents // 100}.{cents % 100:02}"


class Cashier:
    """Works by keys alone, and knows of the till only what its screen shows. `on_duty` raises to call her away."""

    def __init__(self, shop, on_duty=lambda: None):
        self.shop, self.on_duty = shop, on_duty

    def sees(self):
        column = self.shop.screen.column(WIDTH // 2)
        top, bottom = sum(column[1]), sum(column[-2])
        if bottom == 0:
            return "nothing"
        if top > 600:
            return "entrance"
        if bottom > 600:
            return "screen"
        # The pale green band behind the change: only "Venta registrada" has it.
        band = sum(red > 225 and green - red > 5 and green - blue > 2 for red, green, blue in column)
        return "charged" if band >= 15 else "dialog"

    def wait_for(self, sight):
        wait_until(f"the {sight} at the till", lambda: self.on_duty() or self.sees() == sight, 60)

    def type(self, text):
        self.on_duty()
        # Two presses of a key within one millisecond pass for one.
        self.shop.use("type", "--delay", "4", text)

    def press(self, *keys):
        self.on_duty()
        # A key that comes again within 20 ms passes for one that is held down.
        self.shop.use("key", "--delay", "60" if len(keys) > 1 else "0", *keys)

    def log_in(self):
        self.wait_for("entrance")
        self.press("Tab", "Tab", "space")  # past "Entrar" to the first name
        self.type(self.shop.admin[1] + "\r")
        self.wait_for("screen")

    def ring_up(self, sale, lines_there=0):
        """All but the Enter that charges."""
        entries = [f"{line.pieces}*{pesos(line.price)}{line.garment.letter}" for line in sale.lines[lines_there:]]
        for entry in entries + ([sale.customer.phone] if sale.customer else []):
            self.type(entry + "\r")
        self.press("F12")
        self.wait_for("dialog")
        if sale.card or sale.wallet:
            amounts = [sale.total - sale.card - sale.wallet, sale.card] + [0, sale.wallet] * (sale.wallet > 0)
            self.type("\t".join(map(pesos, amounts)))

    def charge(self):
        self.press("Return")
        self.wait_for("charged")

    def take_leave(self):
        time.sleep(.3)  # an Enter right after another would count as that one
        self.press("Return")
        self.wait_for("screen")
