import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { Position } from '../../places/placeTexts'
import { searchNearbyPlaces, type NearbyPlace } from '../../places/searchNearbyPlaces'
import { useGeolocation } from '../../places/useGeolocation'
import { PLACE_MAX_LENGTH } from './DiaryPlaceField'

interface DiaryPlacePickerOptions {
  /** The diary has no place yet. If `mayLocate` returns true, the app then finds out where the device is. */
  isUnknown: boolean
  mayLocate: () => boolean
  /** Takes the place that was found, unless the user has typed one meanwhile. */
  takeFound: (place: string) => void
  setPlace: (place: string) => void
}

/** Chooses the place of a diary: the device's position, one of the places around it, or a typed name. */
export function useDiaryPlacePicker({ isUnknown, mayLocate, takeFound, setPlace }: DiaryPlacePickerOptions) {
  const { getLocation, errorRef, isLoading: isLocating, error: locateError } = useGeolocation()
  const isOnView = useIsOnView()
  const [isOpen, setIsOpen] = useState(false)
  const [places, setPlaces] = useState<NearbyPlace[]>([])
  const [isLoading, setIsLoading] = useState(false)
  const [error, setError] = useState<string>()
  const position = useRef<Position>(undefined)
  const running = useRef<Promise<Position | undefined>>(undefined)

  const cut = (place: string) => place.trim().slice(0, PLACE_MAX_LENGTH)

  const findPosition = async (): Promise<Position | undefined> => {
    try {
      const found = await getLocation()
      if (!found) return undefined
      position.current = found
      const name = found.shortLocation || found.location
      if (name) takeFound(cut(name))
      return found
    } catch (failure) {
      appLogger.error('[DiaryLocationPicker] 定位异常', { error: failureText(failure) })
      return undefined
    }
  }
  const locate = (): Promise<Position | undefined> => {
    running.current ??= findPosition().finally(() => {
      running.current = undefined
    })
    return running.current
  }

  const locateOnce = useEffectEvent(async () => {
    if (!mayLocate() || (await locate())) return
    // Locating the device may take half a minute, and the user may have left the page by then.
    if (isOnView.current) toast.error(errorRef.current || '获取当前位置失败，可点定位图标选择地点')
  })
  useEffect(() => {
    if (isUnknown) void locateOnce()
  }, [isUnknown])

  const load = async () => {
    setIsLoading(true)
    setError(undefined)
    const at = position.current ?? (await locate())
    try {
      setPlaces(at ? await searchNearbyPlaces(at.latitude, at.longitude) : [])
      if (!at) setError(errorRef.current || '获取当前位置失败')
    } catch (failure) {
      appLogger.error('[DiaryLocationPicker] 搜索附近地点失败', { error: failureText(failure) })
      setPlaces([])
      setError('加载附近地点失败，请重试')
    }
    setIsLoading(false)
  }
  return {
    isOpen,
    close: () => setIsOpen(false),
    isLocating,
    places,
    isLoading,
    error: error ?? locateError ?? undefined,
    open: () => {
      setIsOpen(true)
      void load()
    },
    reload: () => void load(),
    relocate: () => {
      position.current = undefined
      void load()
    },
    choose: (place: string) => {
      if (!place.trim()) return
      setPlace(cut(place))
      setIsOpen(false)
    },
  }
}

export type DiaryPlacePicker = ReturnType<typeof useDiaryPlacePicker>
