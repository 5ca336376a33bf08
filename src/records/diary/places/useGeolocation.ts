/*
 * Locates the device on request and, if wanted, looks up the name of the place. Each call to
 * `getLocation` resets the state, then ends in either a position or an error message, never both.
 * The result is available twice: as state for rendering, and as the return value with `errorRef`
 * for code that awaits the call.
 */
import { useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { findPlaceName, type PlaceName } from './findPlaceName'
import { locateDevice, LocationFailure } from './locateDevice'
import { locationErrorMessage } from './locationErrorMessage'
import type { Position } from './placeTexts'

interface GeolocationState {
  isLoading: boolean
  /** The error message for the user. */
  error: string | null
  location: string | null
  shortLocation: string | null
  coordinates: Position | null
}

/**
 * Every state change in `getLocation` starts from these values, so nothing from an earlier attempt
 * lingers.
 */
const IDLE: GeolocationState = {
  isLoading: false,
  error: null,
  location: null,
  shortLocation: null,
  coordinates: null,
}

/** Where the device is, and what that place is called. */
export function useGeolocation() {
  const [state, setState] = useState(IDLE)
  /** The error message (`error`) for a caller that needs it right after `getLocation`, before the next render. */
  const errorRef = useRef<string | null>(null)

  /** Returns undefined if there is no position. Never rejects. */
  const getLocation = async ({ resolveAddress = true } = {}): Promise<(PlaceName & Position) | undefined> => {
    errorRef.current = null
    setState({ ...IDLE, isLoading: true })
    const start = Date.now()
    try {
      const { latitude, longitude, ...details } = await locateDevice()
      appLogger.info('[Geolocation] 定位成功', { ...details, duration: Date.now() - start })
      const coordinates = { latitude, longitude }
      // Without a lookup the names are empty texts, so the returned object has the same shape.
      const name = resolveAddress ? await findPlaceName(coordinates) : { location: '', shortLocation: '' }
      const { location, shortLocation } = name
      // An empty name becomes null in the state, while the returned object keeps the empty text.
      setState({ ...IDLE, coordinates, location: location || null, shortLocation: shortLocation || null })
      return { ...name, ...coordinates }
    } catch (caught) {
      // Other errors are wrapped, so that the log and `locationErrorMessage` always deal with a
      // `LocationFailure`.
      const failure = caught instanceof LocationFailure ? caught : new LocationFailure(String(caught))
      const { code, message, phase = 'unknown' } = failure
      appLogger.error('[Geolocation] 定位失败', { phase, code, message, duration: Date.now() - start })
      errorRef.current = locationErrorMessage(failure)
      setState({ ...IDLE, error: errorRef.current })
      return undefined
    }
  }

  const clearError = () => {
    errorRef.current = null
    // Changes only the error, so coordinates, names and a running search's loading flag stay.
    setState((current) => ({ ...current, error: null }))
  }
  return { ...state, errorRef, getLocation, clearError }
}
