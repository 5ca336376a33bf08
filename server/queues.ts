/** Queues for work that would take too much memory or time if all of it ran at once. */

/** Runs the jobs of each user one after the other. A user who starts a hundred jobs doesn't delay the others. */
export function createQueuePerUser() {
  const latest = new Map<string, Promise<void>>()
  return <Result>(userId: string, job: () => Promise<Result>): Promise<Result> => {
    const result = (latest.get(userId) ?? Promise.resolve()).then(job)
    const forget = () => {
      if (latest.get(userId) === ended) latest.delete(userId)
    }
    const ended: Promise<void> = result.then(forget, forget)
    latest.set(userId, ended)
    return result
  }
}

/** Runs all jobs one after the other. A job also starts if the one before it has failed. */
export function createQueue() {
  const run = createQueuePerUser()
  return <Result>(job: () => Promise<Result>): Promise<Result> => run('', job)
}

/** Runs one job for each id at a time. A request for an id whose job is still running gets the result of that job. */
export function shareRunningJobs<Result>() {
  const running = new Map<string, Promise<Result>>()
  return (id: string, job: () => Promise<Result>): Promise<Result> => {
    const result = running.get(id) ?? job().finally(() => running.delete(id))
    running.set(id, result)
    return result
  }
}
