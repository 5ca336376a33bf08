import { availableParallelism, loadavg } from 'node:os'
import { expect } from '@playwright/test'

export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]!

const written = (value: number): string => (Number.isInteger(value) ? value : value.toFixed(1)).toString()

/** How many processes wait for each CPU core. Above 1, all times are longer than they should be. */
const load = (): string => (loadavg()[0]! / availableParallelism()).toFixed(1)

/**
 * Prints a value with its budget and the load of this machine. The benchmark continues when a value is over its budget,
 * and fails at the end.
 */
export function report(name: string, value: number, budget: number, unit = 'ms'): void {
  const isKept = value <= budget
  console.log(
    `${isKept ? '✓' : '✗'} ${name.padEnd(44)}${written(value).padStart(8)} ${unit}, at most ${written(budget)} (load ${load()})`,
  )
  expect.soft(value, name).toBeLessThanOrEqual(budget)
}
