import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { searchNearbyPlaces, type NearbyPlace } from '../../places/searchNearbyPlaces'
import { useGeolocation } from '../../places/useGeolocation'
import { PLACE_MAX_LENGTH } from './DiaryPlaceField'

interface Position {
  latitude: number
  longitude: number
}

/** It belongs to the page: the field goes when somebody looks at the jottings. */
export interface PlaceSearch {
  hasRun: boolean
  /** What is typed, or emptied, is the user's word. */
  isTyped: boolean
}

interface DiaryPlacePickerOptions {
  search: PlaceSearch
  /** Nobody has said yet where it was: the device may. */
  mayLocate: boolean
  readPlace: () => string
  setPlace: (place: string) => void
}

/** Where it was: found by the device, chosen among the places around it, or typed. */
export function useDiaryPlacePicker({ search, mayLocate, readPlace, setPlace }: DiaryPlacePickerOptions) {
  const { getLocation, errorRef, isLoading: isLocating, error: locateError } = useGeolocation()
  const [isOpen, setIsOpen] = useState(false)
  const [places, setPlaces] = useState<NearbyPlace[]>([])
  const [isLoading, setIsLoading] = useState(false)
  const [error, setError] = useState<string>()
  const position = useRef<Position>(undefined)
  const running = useRef<Promise<Position | undefined>>(undefined)

  const take = (place: string) => setPlace(place.trim().slice(0, PLACE_MAX_LENGTH))

  const findPosition = async (): Promise<Position | undefined> => {
    try {
      const found = await getLocation()
      if (!found) return undefined
      position.current = found
      const name = found.shortLocation || found.location
      if (name && !search.isTyped && !readPlace().trim()) take(name)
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
    if (search.hasRun) return
    search.hasRun = true
    if (!(await locate())) toast.error(errorRef.current || '获取当前位置失败，可点定位图标选择地点')
  })
  useEffect(() => {
    if (mayLocate) void locateOnce()
  }, [mayLocate])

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
      take(place)
      setIsOpen(false)
    },
  }
}

export type DiaryPlacePicker = ReturnType<typeof useDiaryPlacePicker>
