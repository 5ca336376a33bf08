/** The middle one of several measurements. */
export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]!

/** One line for each figure, beside what it may be. */
export function report(name: string, value: number, budget: number, unit = 'ms'): void {
  const figure = `${value.toFixed(value < 100 ? 1 : 0)} ${unit}`
  console.log(
    `${value <= budget ? '✓' : '✗'} ${name.padEnd(46)}${figure.padStart(12)}   budget ${Number(budget.toFixed(1))} ${unit}`,
  )
}
