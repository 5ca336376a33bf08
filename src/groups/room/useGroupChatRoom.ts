import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { usePageActivity } from '@/core/activity/PageActivity'
import { GroupRoom } from './GroupRoom'

interface RoomOptions {
  groupId: string
  userId: string
  focusId?: string
  /** False once the user may no longer be here. */
  isOpen: boolean
  onGroupUpdated: () => unknown
}

/** An open group chat. Another group, user or message to be led to needs a key of its own. */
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
