import { createHash } from 'node:crypto'
import { globSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { accountsSchema } from './accounts.ts'
import type { Ground } from './ground.ts'
import type { Service } from './service.ts'
import { tokensSchema } from './tokens.ts'

/** A number that changes with the tables, and with any file in the `seed/` of any service. */
export function versionOf(schema: string, servicesFolder: string): number {
  const hash = createHash('sha256').update(schema)
  for (const name of globSync('*/seed/**', { cwd: servicesFolder }).sort()) {
    const path = join(servicesFolder, name)
    if (statSync(path).isFile()) hash.update(readFileSync(path))
  }
  return hash.digest().readInt32BE()
}

/** Lays tables and seeds anew when either have changed since the data were written. */
export function prepareData(ground: Ground, services: readonly Service[], kept: boolean): void {
  const { db } = ground
  const schemas = services.map((service) => service.schema ?? '')
  const schema = [accountsSchema, tokensSchema, ...schemas].join('\n')
  const version = kept ? versionOf(schema, join(import.meta.dirname, '..')) : 1
  if (db.get<{ user_version: number }>('PRAGMA user_version')?.user_version === version) return
  db.exec('BEGIN')
  for (const { name } of db.all<{ name: string }>(
    "SELECT name FROM sqlite_schema WHERE type = 'table'",
  )) {
    db.exec(`DROP TABLE ${name}`)
  }
  db.exec(schema)
  for (const service of services) service.seed?.(ground)
  db.exec(`PRAGMA user_version = ${version}; COMMIT`)
}
