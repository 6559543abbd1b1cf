import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite'

export interface Database {
  exec(sql: string): void
  run(sql: string, ...values: SQLInputValue[]): number
  get<Row>(sql: string, ...values: SQLInputValue[]): Row | undefined
  all<Row>(sql: string, ...values: SQLInputValue[]): Row[]
  /** Writes one record; a record with the same key is replaced. */
  put(table: string, record: Record<string, SQLInputValue | undefined>): void
  close(): void
}

/** A database in a file, or in memory when no file is named. */
export function openDatabase(file = ':memory:'): Database {
  // A second lab may be started on the same file.
  const connection = new DatabaseSync(file, { timeout: 2000 })
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL')
  const statements = new Map<string, StatementSync>()
  const prepared = (sql: string) => {
    const statement = statements.get(sql) ?? connection.prepare(sql)
    statements.set(sql, statement)
    return statement
  }
  const run: Database['run'] = (sql, ...values) => Number(prepared(sql).run(...values).changes)
  return {
    exec: (sql) => connection.exec(sql),
    run,
    get: <Row>(sql: string, ...values: SQLInputValue[]) =>
      prepared(sql).get(...values) as Row | undefined,
    all: <Row>(sql: string, ...values: SQLInputValue[]) => prepared(sql).all(...values) as Row[],
    put(table, record) {
      const names = Object.keys(record)
      const places = names.map(() => '?').join(', ')
      run(
        `INSERT OR REPLACE INTO ${table} (${names.join(', ')}) VALUES (${places})`,
        ...Object.values(record).map((value) => value ?? null),
      )
    },
    close: () => connection.close(),
  }
}
