import { useEffect, useState } from 'react'
import { parseLatLngText, sanitizeLocationText } from '../places/placeTexts'
import { reverseGeocodeAddress } from '../places/reverseGeocode'

/** The name of a stored location. Coordinates are looked up on the server. Empty if no name is known. */
export async function resolvePlaceName(location: string | null | undefined): Promise<string> {
  const position = location ? parseLatLngText(location) : undefined
  if (!position) return sanitizeLocationText(location)
  return reverseGeocodeAddress(position.latitude, position.longitude)
}

/** `resolvePlaceName` as a hook. */
export function usePlaceName(location: string | null | undefined): string {
  const name = sanitizeLocationText(location)
  const [found, setFound] = useState<{ location: string; name: string }>()
  useEffect(() => {
    if (name || !location) return undefined
    let hasLeft = false
    void resolvePlaceName(location).then((answer) => !hasLeft && setFound({ location, name: answer }))
    return () => {
      hasLeft = true
    }
  }, [name, location])
  return name || (found && found.location === location ? found.name : '')
}
