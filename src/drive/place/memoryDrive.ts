import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { DRIVE_START, drivePlaceOf, type DrivePlace, type DriveLocation } from './DrivePlace'

/** The open tab and folder on the memory page. The page's header and composer use them too. */
const useMemoryDriveStore = create<DriveLocation>(() => DRIVE_START)
endsWithSession(useMemoryDriveStore)

export const useMemoryDrive = (): DrivePlace =>
  drivePlaceOf(useMemoryDriveStore(), (change) => useMemoryDriveStore.setState(change))
