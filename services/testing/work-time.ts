/** Milliseconds of this thread's own work. The wall clock would count a busy machine's waiting too. */
export function workTime(): number {
  const { user, system } = process.threadCpuUsage()
  return (user + system) / 1000
}
