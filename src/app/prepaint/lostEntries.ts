/**
 * Starts to restore what a killed browser hadn't written to localStorage yet. The home snapshot and the app wait for
 * this.
 */
import { lostEntries } from '@/core/storage/durableStore'
import { attempt } from './readStored'

attempt(() => void lostEntries())
