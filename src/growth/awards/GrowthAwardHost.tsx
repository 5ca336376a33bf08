import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { isRefusal } from '@/core/http/ApiError'
import { getDataOwner } from '@/localdata/currentUser'
import { GROWTH_AWARD_EVENT, type GrowthReward } from '@/services/dispatchGrowthAward'
import { SystemApi } from '@/services/SystemApi'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { skillNames, useLevelUpGiftStore } from '../template/useLevelUpGiftStore'
import { useSystemProfile } from '../template/useSystemProfile'
import { sendDailyClaims } from './dailyClaims'
import { showGrowthAward } from './showGrowthAward'

const LevelUpOverlay = lazyWithFallback(async () => (await import('./LevelUpOverlay')).LevelUpOverlay)

/** Shows growth awards and claims the daily ones. Mounted on all pages while a user is signed in. */
export function GrowthAwardHost() {
  const userId = useAuth().user?.id
  const [path] = useLocation()
  const { profile, template, source, isInitialLoading, refresh } = useSystemProfile()
  const { pendingGift, showGift, clearGift } = useLevelUpGiftStore()

  useEffect(() => {
    const onAward = (event: Event) => showGrowthAward((event as CustomEvent<GrowthReward>).detail)
    window.addEventListener(GROWTH_AWARD_EVENT, onAward)
    return () => window.removeEventListener(GROWTH_AWARD_EVENT, onAward)
  }, [])

  // A level-up gift that the user has postponed is shown again at the next start, but not earlier.
  const hasAsked = useRef(false)
  useEffect(() => {
    if (!profile || source !== 'network' || hasAsked.current) return
    hasAsked.current = true
    if (profile.pendingLevelUpGift) showGift(profile.pendingLevelUpGift)
  }, [profile, source, showGift])

  // Awards wait for the first load of the profile. Showing one earlier would start the load again, so the user's
  // growth page would stay empty for longer.
  const untilProfileIsRead = useEffectEvent(async () => {
    if (isInitialLoading) await refresh()
  })
  useEffect(() => {
    if (userId)
      sendDailyClaims(userId, path, async (award) => {
        await untilProfileIsRead()
        if (getDataOwner() === userId) showGrowthAward(award)
      })
  }, [userId, path])

  /** The last claim got no response, so the gift may already have been claimed. */
  const isUncertain = useRef(false)
  const claim = async () => {
    const look = async () =>
      (await SystemApi.getProfile()).pendingLevelUpGift ? undefined : { ...pendingGift!, claimed: true }
    const answer = await SystemApi.claimLevelUpGift(look).catch((failure: unknown) => {
      isUncertain.current = !isRefusal(failure)
      throw failure
    })
    const { coins, unlockedSkills } = !answer.claimed && pendingGift ? pendingGift : answer
    const isTaken = answer.claimed || isUncertain.current
    isUncertain.current = false
    clearGift()
    if (!isTaken) return
    const skills = unlockedSkills?.length ? `，解锁技能：${skillNames(unlockedSkills)}` : ''
    toast.success('晋升大礼包已领取', { description: `${template.currencyName} +${coins}${skills}` })
  }
  return pendingGift && <LevelUpOverlay gift={pendingGift} template={template} onClaim={claim} onLater={clearGift} />
}
