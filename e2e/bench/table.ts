import { availableParallelism, loadavg } from 'node:os'
import type { Reporter, TestCase, TestResult } from '@playwright/test/reporter'

const COLUMNS = [60, 12, 12]

/** Prints what was measured, beside its limits. */
export default class Table implements Reporter {
  printsToStdio = () => true

  onBegin(): void {
    const load = loadavg().map((average) => average.toFixed(1))
    console.log(`Load of the last minutes: ${load.join(', ')} on ${availableParallelism()} cores\n`)
    this.print('', 'measured', 'at most')
  }

  onStdOut(text: string | Buffer): void {
    console.log(String(text).trimEnd())
  }

  onTestEnd(_test: TestCase, { annotations, errors }: TestResult): void {
    for (const { type, description = '' } of annotations) {
      if (type === 'figure') this.print(...JSON.parse(description))
    }
    for (const { message } of errors) console.log(message)
  }

  private print(...cells: string[]): void {
    console.log(cells.map((cell, index) => cell.padEnd(COLUMNS[index] ?? 0)).join(''))
  }
}
