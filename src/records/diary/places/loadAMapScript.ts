import { API_BASE_URL } from '@/core/platform/apiHost'
import type { AMapScript } from './amap'

const KEY: string = import.meta.env.VITE_AMAP_KEY ?? ''
/** Without an API key, the local server provides another map script, which draws the points on a plain background. */
const SCRIPT_URL: string =
  import.meta.env.VITE_AMAP_SCRIPT_URL ?? (KEY ? 'https://webapi.amap.com/maps' : `${API_BASE_URL}/map/sdk.js`)
const PLUGINS = 'AMap.Geocoder,AMap.MarkerCluster,AMap.Polyline,AMap.PlaceSearch'
const TIMEOUT_MS = 15_000

type MapWindow = { AMap?: AMapScript; _AMapSecurityConfig?: { serviceHost: string } }

let loading: Promise<AMapScript> | undefined

/** Loads the map's script once for the whole app. After a failure the next call tries again. */
export function loadAMapScript(): Promise<AMapScript> {
  const { AMap } = window as MapWindow
  if (AMap) return Promise.resolve(AMap)
  loading ??= load().catch((failure: unknown) => {
    loading = undefined
    throw failure
  })
  return loading
}

function load(): Promise<AMapScript> {
  // The security code of the key stays on the server, which adds it to the requests that the script sends through this
  // path.
  ;(window as MapWindow)._AMapSecurityConfig = { serviceHost: new URL('/_AMapService', API_BASE_URL).href }
  return new Promise((resolve, reject) => {
    const script = document.createElement('script')
    const timer = setTimeout(() => reject(new Error('高德地图加载超时')), TIMEOUT_MS)
    const finish = () => {
      clearTimeout(timer)
      const { AMap } = window as MapWindow
      if (AMap) resolve(AMap)
      else {
        script.remove()
        reject(new Error('高德地图加载失败'))
      }
    }
    script.async = true
    script.src = `${SCRIPT_URL}?${new URLSearchParams({ v: '2.0', key: KEY, plugin: PLUGINS }).toString()}`
    script.onload = finish
    script.onerror = finish
    document.head.append(script)
  })
}
