import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { DRIVE_START, drivePlaceOf, type DrivePlace, type DriveWhereabouts } from './DrivePlace'

/** Where one is in the drive of the memory page, whose header and composer follow it. */
const useMemoryDriveStore = create<DriveWhereabouts>(() => DRIVE_START)
endsWithSession(useMemoryDriveStore)

export const useMemoryDrive = (): DrivePlace =>
  drivePlaceOf(useMemoryDriveStore(), (change) => useMemoryDriveStore.setState(change))
