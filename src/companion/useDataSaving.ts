import { useSyncExternalStore } from 'react'

type Connection = EventTarget & { saveData?: boolean }

const connection = () => (navigator as { connection?: Connection }).connection

const watch = (onChange: () => void) => {
  const watched = connection()
  watched?.addEventListener?.('change', onChange)
  return () => watched?.removeEventListener?.('change', onChange)
}

/** Whether the browser's data saver is on. */
export const useDataSaving = (): boolean => useSyncExternalStore(watch, () => connection()?.saveData === true)
