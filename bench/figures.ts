import { availableParallelism, loadavg } from 'node:os'
import { expect } from '@playwright/test'

/** The middle one of several measurements. */
export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]!

const written = (value: number): string => (Number.isInteger(value) ? value : value.toFixed(1)).toString()

/** How many others wait for each of the machine's processors: above 1 all times are longer than they should be. */
const load = (): string => (loadavg()[0]! / availableParallelism()).toFixed(1)

/** One line for each figure, beside what it may be and how busy the machine is. The bench goes on after a missed one, and fails at its end. */
export function report(name: string, value: number, budget: number, unit = 'ms'): void {
  const isKept = value <= budget
  console.log(
    `${isKept ? '✓' : '✗'} ${name.padEnd(44)}${written(value).padStart(8)} ${unit}, at most ${written(budget)} (load ${load()})`,
  )
  expect.soft(value, name).toBeLessThanOrEqual(budget)
}
