/**
 * Only one server can use a data folder at a time. It writes its address there, so that a second start can print it.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createWorld, type World } from './World.ts'

/** How long to wait for a server that is just shutting down and still holds the folder. */
const WAIT_MS = 1500

const addressFile = (folder: string) => join(folder, 'address')

export function noteAddress(folder: string, address: string) {
  try {
    writeFileSync(addressFile(folder), address)
  } catch (failure) {
    // The server keeps running, because it can still answer read requests when the disk is full.
    console.error('address', failure)
  }
}

/** Opens the data folder. Returns `undefined` when another server holds it. */
export async function openWorld(folder: string, testSwitch: boolean, waitMs = WAIT_MS): Promise<World | undefined> {
  const end = Date.now() + waitMs
  for (;;)
    try {
      return createWorld(folder, testSwitch)
    } catch (error) {
      if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
      if (Date.now() >= end) return undefined
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
}

export function readAddress(folder: string): string {
  try {
    return readFileSync(addressFile(folder), 'utf8')
  } catch {
    return ''
  }
}
