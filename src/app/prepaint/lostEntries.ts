/** Begins to look for what a killed browser had forgotten: the last picture and the app wait for it. */
import { lostEntries } from '@/core/storage/lastingStore'
import { attempt } from './readStored'

attempt(() => void lostEntries())
