"""Rough guests at a till that sells, on the five-year shop: started by tools/web-trial."""
import random, subprocess, sys, threading

from ensayo.tienda import BUILD, Phone, Shop, wait_until
from ensayo.ventas import Book, Cashier

with Shop("--grande", "print_ticket=0", "open_drawer=0") as shop:
    book, cashier, over, faults = Book(shop), Cashier(shop), threading.Event(), []
    shop.start()
    wait_until("the phones' page", shop.answers)
    book.fill_wallets(Phone(shop).log_in(*shop.admin))
    cashier.log_in()

    def sell():
        dice = random.Random()
        try:
            while not over.wait(dice.uniform(0, 2)):
                sale = book.invent_for_till(dice)
                cashier.ring_up(sale)
                cashier.charge()
                book.enter(sale, book.find_at_till(sale))
                cashier.take_leave()
        except Exception as fault:
            faults.append(fault)
            print("the screen:", shop.screen.keep_picture(), flush=True)
    till = threading.Thread(target=sell)
    till.start()
    guests = subprocess.run([BUILD / "tendora_rudos", str(shop.port), str(shop.till.pid), *shop.admin, *shop.staff[1]])
    over.set()
    till.join()
    if not faults:
        book.compare()
print(f"the till sold {len(book.sales)} times meanwhile", *map(repr, faults), flush=True)
sys.exit(bool(faults) or not book.sales or guests.returncode)
