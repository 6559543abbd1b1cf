import type { Database } from './database.ts'

/** Tables for `recordsIn`. */
export const recordTables = (...names: string[]) =>
  names.map((name) => `CREATE TABLE ${name} (id TEXT PRIMARY KEY, fields TEXT) STRICT;`).join('\n')

/** Records that are kept whole: for tables so small that no question needs an index. */
export function recordsIn<Row extends { id: string }>(db: Database, table: string) {
  const read = (rest: string, ...values: string[]): Row[] =>
    db
      .all<{ fields: string }>(`SELECT fields FROM ${table} ${rest}`, ...values)
      .map(({ fields }) => JSON.parse(fields))

  const find = (id: string): Row | undefined => read('WHERE id = ?', id)[0]

  /** Throws when there is none. */
  function get(id: string): Row {
    const row = find(id)
    if (!row) throw new Error(`There is no ${id} in ${table}`)
    return row
  }

  function put(row: Row): Row {
    const sql = `INSERT INTO ${table} VALUES (?1, ?2) ON CONFLICT DO UPDATE SET fields = ?2`
    db.run(sql, row.id, JSON.stringify(row))
    return row
  }

  return {
    find,
    get,
    put,
    change: (id: string, changes: Partial<Row>) => put({ ...get(id), ...changes }),
    /** In the order they were first written. */
    where: (fits: (row: Row) => unknown) => read('ORDER BY rowid').filter(fits),
    remove: (id: string) => void db.run(`DELETE FROM ${table} WHERE id = ?`, id),
  }
}
