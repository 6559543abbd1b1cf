import { BANK_BASE, type Order } from './orders.ts'

const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The page on which a payer chooses how the payment ends. */
export function bankPage({ orderId, title, amountToman, state }: Order): Response {
  const button = (action: string, label: string) =>
    `<form method="post" action="${BANK_BASE}/orders/${orderId}/${action}"><button>${label}</button></form>`
  const choices =
    state === 'open'
      ? button('pay', 'Pay') + button('fail', 'Fail')
      : `<p>This order is ${state}.</p>${button('pay', 'Return')}`
  const html = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>Test bank</title>
<style>
  main { font: 1.1rem/1.6 system-ui; max-width: 22rem; margin: 15vh auto; padding: 1rem; text-align: center }
  button { font: inherit; width: 100%; padding: 0.7rem; margin-top: 0.7rem }
</style>
<main>
  <h1>Test bank</h1>
  <p>No money moves here.</p>
  <p dir="auto">${escaped(title)}</p>
  <p><strong>${amountToman.toLocaleString('en')} Toman</strong></p>
  ${choices}
</main>
</html>`
  return new Response(html, {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' },
  })
}
