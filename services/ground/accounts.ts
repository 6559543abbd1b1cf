/*
 * Stores accounts, the personas they hold and the deletions planned for them. No job removes
 * anything when a deletion falls due: reading the personas compares the planned time with the
 * clock and leaves out what has expired. Finding an account by phone relies on that reading, so an
 * account without personas is passed over although its row remains.
 */
import type { Clock } from './clock.ts'
import type { Database } from './database.ts'
import type { Random } from './random.ts'

export type PersonaCode = 'family' | 'practitioner'

export interface LegalVersions {
  termsVersion: string
  privacyVersion: string
}

export interface Account {
  uid: string
  phone: string
  username: string
  /** The username until the person gives a name. */
  displayName: string
  firstName: string
  lastName: string
  country: string | null
  dateOfBirth: string | null
  avatarUrl: string | null
  profession: string | null
  termsVersion: string | null
  privacyVersion: string | null
}

/**
 * Only the phone and the personas are required; create fills in the rest.
 */
export type NewAccount = Partial<Account> & { phone: string; personas: readonly PersonaCode[] }

export const accountsSchema = `
  CREATE TABLE accounts (
    uid TEXT PRIMARY KEY, phone TEXT, username TEXT, displayName TEXT, firstName TEXT,
    lastName TEXT, country TEXT, dateOfBirth TEXT, avatarUrl TEXT, profession TEXT,
    termsVersion TEXT, privacyVersion TEXT
  ) STRICT;
  CREATE INDEX accountsByPhone ON accounts (phone);
  CREATE TABLE personas (uid TEXT, apc TEXT, PRIMARY KEY (uid, apc)) STRICT;
  CREATE TABLE deletions (
    uid TEXT, persona TEXT, scheduledFor INTEGER, PRIMARY KEY (uid, persona)
  ) STRICT;
`

/** The people, each with one or both personas. Whoever holds none any more is gone. */
export function createAccounts(db: Database, clock: Clock, random: Random) {
  // Looks at the row alone, so it also finds an account whose personas have all expired.
  const find = (uid: string) => db.get<Account>('SELECT * FROM accounts WHERE uid = ?', uid)

  /** What the account still holds: a deletion takes effect when its time has come. */
  function personasOf(uid: string): PersonaCode[] {
    // A due deletion of 'account' hides both personas, one of 'family' only that one. A deletion
    // set for later hides nothing yet, and one set for this very millisecond already counts.
    return db
      .all<{ apc: PersonaCode }>(
        `SELECT apc FROM personas WHERE uid = ?1 AND NOT EXISTS (
           SELECT 1 FROM deletions WHERE uid = ?1 AND persona IN ('account', apc) AND scheduledFor <= ?2
         ) ORDER BY apc`,
        uid,
        clock.now(),
      )
      .map(({ apc }) => apc)
  }

  /** A number can be registered again after its account was deleted. */
  function byPhone(phone: string): Account | undefined {
    // Several rows may share a number, so all are read and the first that still holds a persona is
    // taken.
    return db
      .all<Account>('SELECT * FROM accounts WHERE phone = ?', phone)
      .find(({ uid }) => personasOf(uid).length > 0)
  }

  // Clears the persona's planned deletion as well, because one already due would keep hiding the
  // persona written here.
  const hold = (uid: string, apc: PersonaCode) => {
    db.run('DELETE FROM deletions WHERE uid = ? AND persona = ?', uid, apc)
    db.put('personas', { uid, apc })
  }

  function create({ personas, ...given }: NewAccount): Account {
    const username = `user${random.digits(8)}`
    // Trimming covers a missing half: with only a last name the leading space goes, and with
    // neither the empty text gives way to the username.
    const name = `${given.firstName ?? ''} ${given.lastName ?? ''}`.trim()
    const account: Account = {
      uid: random.accountId(),
      username,
      displayName: name || username,
      firstName: '',
      lastName: '',
      country: null,
      dateOfBirth: null,
      avatarUrl: null,
      profession: null,
      termsVersion: null,
      privacyVersion: null,
      ...given,
    }
    // The given fields were spread last, so a uid passed in wins over the random one; the personas
    // below must therefore use account.uid.
    db.put('accounts', { ...account })
    for (const apc of personas) hold(account.uid, apc)
    return account
  }

  // Put replaces the row, so the changes are merged into the stored account first. An unknown uid
  // changes nothing and raises no error.
  const change = (uid: string, changes: Partial<Account>) => {
    const account = find(uid)
    if (account) db.put('accounts', { ...account, ...changes })
  }

  return { find, byPhone, personasOf, hold, create, change }
}

export type Accounts = ReturnType<typeof createAccounts>
