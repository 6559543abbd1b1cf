const offset = new Date().getUTCHours() - 12

/** A zone in which it is about noon: what begins soon does so today, at any hour of the run. */
export const NOON_ZONE = `Etc/GMT${offset < 0 ? '' : '+'}${offset}`
