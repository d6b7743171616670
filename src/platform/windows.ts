/** How long a window waits for another one, which may have been put to sleep. */
const PATIENCE = 5000

/** Runs something while no other window of the app does the same. Without https, the browser can't tell. */
export async function oneWindowAtATime<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const { locks } = navigator as Partial<Navigator>
  if (!locks) return run()
  let began = false
  const begin = () => {
    began = true
    return run()
  }
  try {
    return await locks.request(name, { signal: AbortSignal.timeout(PATIENCE) }, begin)
  } catch (error) {
    if (began) throw error
    return run()
  }
}
