/** Rejects if `answer` takes longer than `ms`: devices and external scripts may never answer. */
export function withTimeout<T>(answer: Promise<T>, ms: number, message: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(message)), ms)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
