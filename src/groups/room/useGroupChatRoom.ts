import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { usePageActivity } from '@/core/activity/PageActivity'
import { GroupRoom } from './GroupRoom'

interface RoomOptions {
  groupId: string
  userId: string
  focusId?: string
  /** False if the user no longer has access to the group. */
  isOpen: boolean
  onGroupUpdated: () => unknown
}

/**
 * Opens a group's room. Later changes of `groupId`, `userId` and `focusId` are ignored: give the component another
 * `key` instead.
 */
export function useGroupChatRoom({ isOpen, onGroupUpdated, ...place }: RoomOptions) {
  const update = useEffectEvent(() => void onGroupUpdated())
  const [room] = useState(() => new GroupRoom(place))
  const state = useStore(room.store)
  const { visible } = usePageActivity()
  useEffect(() => {
    if (!isOpen) return undefined
    room.open(() => update())
    const follow = (event: Event) => room.followPrivacy((event as CustomEvent<PrivacyChange>).detail)
    window.addEventListener('privacy:vault-changed', follow)
    return () => {
      window.removeEventListener('privacy:vault-changed', follow)
      room.close()
    }
  }, [room, isOpen])
  useEffect(() => room.show(isOpen && visible), [room, isOpen, visible])
  return { room, state }
}
