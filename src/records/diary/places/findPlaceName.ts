import { appLogger } from '@/core/log/appLogger'
import type { AMapAddress } from './amap'
import { loadAMapScript } from './loadAMapScript'
import { sanitizeLocationText, type Position } from './placeTexts'
import { reverseGeocodeAddress } from './reverseGeocode'
import { withTimeout } from './withTimeout'

export interface PlaceName {
  /** The address. Empty if no service knows the place. */
  location: string
  /** The name of the place or the street if it is known, otherwise the address. */
  shortLocation: string
}

/** The name of a position, from the server or, if it knows none, from the map script. */
export async function findPlaceName({ latitude, longitude }: Position): Promise<PlaceName> {
  const address = await reverseGeocodeAddress(latitude, longitude)
  if (address) return { location: address, shortLocation: address }
  try {
    const found = await askMap({ latitude, longitude })
    const location = sanitizeLocationText(found.formattedAddress)
    return { location, shortLocation: sanitizeLocationText(shortAddressOf(found)) || location }
  } catch (failure) {
    appLogger.error('[Geolocation] 逆地理编码失败', { error: String(failure) })
    return { location: '', shortLocation: '' }
  }
}

async function askMap({ latitude, longitude }: Position): Promise<AMapAddress> {
  const { Geocoder } = await loadAMapScript()
  const asking = new Promise<AMapAddress>((resolve, reject) => {
    new Geocoder().getAddress([longitude, latitude], (status, { regeocode } = {}) => {
      if (status === 'complete' && regeocode) resolve(regeocode)
      else reject(new Error(`逆地理编码失败: ${status}`))
    })
  })
  return withTimeout(asking, 10_000, '逆地理编码超时')
}

/**
 * The name of a place at this position, otherwise the street, otherwise the address without province, city and
 * district.
 */
function shortAddressOf({ formattedAddress = '', pois, addressComponent = {} }: AMapAddress): string {
  const { province = '', city = '', district = '', township = '', street = '', streetNumber = '' } = addressComponent
  if (pois?.[0]?.name) return pois[0].name
  const road = township + street + (streetNumber && `${streetNumber.replace(/号$/, '')}号`)
  if (road) return road
  const rest = [province, city, district].reduce((text, part) => text.replace(part, ''), formattedAddress)
  return rest.replace(/^市辖区/, '').trim() || formattedAddress
}
