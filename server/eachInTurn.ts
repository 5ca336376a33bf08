/** For what all users share: each has one thing done at a time, and whoever asks for a hundred holds up nobody else. */
export function eachInTurn() {
  const latest = new Map<string, Promise<unknown>>()
  return <Result>(userId: string, work: () => Promise<Result>): Promise<Result> => {
    const result = Promise.allSettled([latest.get(userId)]).then(work)
    latest.set(userId, result)
    return result
  }
}
