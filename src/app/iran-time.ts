// Iran has kept one time all year since September 2022. Engines from before that still put its clocks
// forward in spring, and would show what begins late in the evening on the next day. The engine itself
// is corrected, so that whatever shows a time, cuts a day or reads what was typed agrees.

const OFFSET_MINUTES = 210
const OFFSET_MS = OFFSET_MINUTES * 60_000
const LAST_CHANGE = Date.UTC(2022, 8, 21, 19, 30)
const WINTER = new Date(Date.UTC(2023, 0, 1))
const SUMMER = new Date(Date.UTC(2023, 6, 1))

type Methods = Record<string, (this: Date, ...values: number[]) => number>

function correctDates() {
  const methods = Date.prototype as unknown as Methods
  const engineOffset = Date.prototype.getTimezoneOffset
  // Asked each time, because devices travel. No other zone has these two offsets.
  const isInIran = () =>
    engineOffset.call(WINTER) === -OFFSET_MINUTES && engineOffset.call(SUMMER) === -270

  methods.getTimezoneOffset = function () {
    return this.getTime() >= LAST_CHANGE && isInIran() ? -OFFSET_MINUTES : engineOffset.call(this)
  }

  /** What the device's clock shows, written as if it were UTC. */
  const wallClock = (date: Date) =>
    new Date(date.getTime() - date.getTimezoneOffset() * 60_000) as Date & Methods

  /** Moves the date to what Iran's clock is to show, unless the engine is right about it. */
  function settle(date: Date, shown: number): boolean {
    const isWrong = shown - OFFSET_MS >= LAST_CHANGE && isInIran()
    if (isWrong) date.setTime(shown - OFFSET_MS)
    return isWrong
  }

  for (const part of ['FullYear', 'Month', 'Date', 'Day', 'Hours', 'Minutes']) {
    const setByEngine = methods[`set${part}`]
    methods[`get${part}`] = function () {
      return wallClock(this)[`getUTC${part}`]?.() ?? Number.NaN
    }
    if (!setByEngine) continue
    methods[`set${part}`] = function (...values) {
      const shown = wallClock(this)[`setUTC${part}`]?.(...values) ?? Number.NaN
      return settle(this, shown) ? this.getTime() : setByEngine.apply(this, values)
    }
  }

  globalThis.Date = new Proxy(Date, {
    construct(engineDate, values: [number, number], made) {
      const date: Date = Reflect.construct(engineDate, values, made)
      const [first] = values as unknown[]
      if (values.length > 1) settle(date, Date.UTC(...values))
      // The value of a field for a day and a time.
      else if (typeof first === 'string' && /^[\d-]+T[\d:.]+$/.test(first)) {
        settle(date, Date.parse(`${first}Z`))
      }
      return date
    },
  })
}

function correctFormatters() {
  const make = (engineFormat: typeof Intl.DateTimeFormat, values: unknown[]) => {
    const [locale, options] = values as ConstructorParameters<typeof Intl.DateTimeFormat>
    const formatter = new engineFormat(locale, options)
    if (formatter.resolvedOptions().timeZone !== 'Asia/Tehran') return formatter

    const inUtc = new engineFormat(locale, { ...options, timeZone: 'UTC' })
    const correct = <T>(byEngine: (date: number) => T, byUtc: (date: number) => T) => ({
      value: (date: Date | number = Date.now()) =>
        Number(date) >= LAST_CHANGE ? byUtc(Number(date) + OFFSET_MS) : byEngine(Number(date)),
    })
    return Object.defineProperties(formatter, {
      format: correct(formatter.format, inUtc.format),
      formatToParts: correct(
        formatter.formatToParts.bind(formatter),
        inUtc.formatToParts.bind(inUtc),
      ),
    })
  }
  Intl.DateTimeFormat = new Proxy(Intl.DateTimeFormat, {
    apply: (engine, _, values) => make(engine, values),
    construct: make,
  })
}

correctDates()
correctFormatters()
