/*
 * Works out what a host has earned and records requests to withdraw it. Income is computed afresh
 * from the released care windows less the withdrawals that were not rejected, and a withdrawal is
 * checked against that same figure. A request begins as pending and is later decided as paid or
 * rejected; a rejection gives the amount back simply by no longer being counted.
 */
import type { Ground } from '../ground/ground.ts'
import { conflict } from '../journey/store.ts'
import { createLumethStore, hoursOf } from '../lumeth/store.ts'

const COMMISSION = 0.1
const MINIMUM_TOMAN = 100_000
const SETTLEMENT_DAYS = 3

/** No money is sent from here, so no more of an account's number is kept than is shown. */
export const ledgerSchema = `
  CREATE TABLE payoutAccounts (uid TEXT PRIMARY KEY, shebaLast4 TEXT) STRICT;
  CREATE TABLE withdrawals (
    id TEXT PRIMARY KEY, uid TEXT, amountToman INTEGER, status TEXT, reason TEXT,
    requestedAt TEXT, decidedAt TEXT
  ) STRICT;
`

interface Withdrawal {
  id: string
  amountToman: number
  status: 'pending' | 'paid' | 'rejected'
  reason: string | null
  requestedAt: string
  decidedAt: string | null
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)

/** No balance is kept: it is worked out from the care windows and the withdrawals. */
export function createLedger(ground: Ground) {
  const { db } = ground
  const store = createLumethStore(ground)

  function incomeOf(uid: string) {
    // The payment state picks the windows: released ones can be withdrawn, held ones are only
    // reported.
    const hosted = (payment: string) =>
      store.windowsWhere('hostUid = ? AND payment = ?', uid, payment)
    const windows = hosted('released').map((window) => {
      const grossToman = window.priceToman ?? 0
      // Only the commission is rounded and the net is what remains, so the two add up to the gross
      // exactly. A price of 1,234,567 gives 123,457 and 1,111,110.
      const commissionToman = Math.round(grossToman * COMMISSION)
      const amounts = { grossToman, commissionToman, netToman: grossToman - commissionToman }
      return { windowId: window.id, at: window.startsAt, hours: hoursOf(window), ...amounts }
    })
    const withdrawals = db.all<Withdrawal>(
      `SELECT id, amountToman, status, reason, requestedAt, decidedAt FROM withdrawals
       WHERE uid = ? ORDER BY rowid DESC`,
      uid,
    )
    // Pending requests count as taken at once, so the same money cannot be asked for twice. With a
    // net income of 540,000 and 300,000 pending, 240,000 is left.
    const taken = withdrawals.filter(({ status }) => status !== 'rejected')
    const account = db.get<{ shebaLast4: string }>(
      'SELECT shebaLast4 FROM payoutAccounts WHERE uid = ?',
      uid,
    )
    return {
      withdrawableToman:
        sum(windows.map(({ netToman }) => netToman)) - sum(taken.map((one) => one.amountToman)),
      heldToman: sum(hosted('held').map(({ priceToman }) => priceToman ?? 0)),
      minimumToman: MINIMUM_TOMAN,
      settlementDays: SETTLEMENT_DAYS,
      payoutAccount: account ?? null,
      windows,
      withdrawals,
    }
  }

  // The checks run in order, and the first that fails names the conflict: no account, below the
  // minimum, then more than the balance. Exactly the minimum or the whole balance is allowed. The
  // time can be given, so that a seed can date a request in the past.
  function withdraw(uid: string, amountToman: number, requestedAt = store.instant()): Withdrawal {
    const { payoutAccount, withdrawableToman } = incomeOf(uid)
    if (!payoutAccount) throw conflict('payout_account_missing', 'There is no bank account')
    if (amountToman < MINIMUM_TOMAN) throw conflict('below_minimum', 'This is too little')
    if (amountToman > withdrawableToman) throw conflict('insufficient', 'There is not so much')
    const waiting = { status: 'pending', reason: null, decidedAt: null } as const
    return store.add('withdrawals', { uid, amountToman, requestedAt, ...waiting })
  }

  function decide(id: string, status: 'paid' | 'rejected', reason?: string, at = store.instant()) {
    const sql = 'UPDATE withdrawals SET status = ?, reason = ?, decidedAt = ? WHERE id = ?'
    db.run(sql, status, reason ?? null, at, id)
  }

  return {
    incomeOf,
    withdraw,
    decide,
    setAccount: (uid: string, shebaLast4: string) => db.put('payoutAccounts', { uid, shebaLast4 }),
    // Ids for everybody, not for one host, so that staff can work through them.
    pending: () =>
      db.all<Withdrawal>("SELECT id FROM withdrawals WHERE status = 'pending'").map(({ id }) => id),
  }
}
