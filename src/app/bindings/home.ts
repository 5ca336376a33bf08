import { createElement, Suspense } from 'react'
import { registerNotice } from '@/chat/cards/content/noticeSlot'
import { BreakthroughHost } from '@/records/planning/breakthrough/BreakthroughHost'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, part } from './lazyParts'

const NoticeCard = part(() => import('@/home/notices/NoticeCard'), 'NoticeCard')

export const home: FeatureBindings = {
  pages: {
    '/search': page(() => import('@/home/search/SearchPage'), 'SearchPage'),
    '/daily-digest': page(() => import('@/home/digest/DailyDigestPage'), 'DailyDigestPage'),
  },
  cards: {
    breakthrough: card(() => import('@/records/planning/breakthrough/BreakthroughCard'), 'BreakthroughCard'),
    daily_digest: card(() => import('@/home/digest/DailyDigestCard'), 'DailyDigestCard'),
  },
  hosts: [BreakthroughHost],
  bind: () => registerNotice((message) => createElement(Suspense, null, createElement(NoticeCard, { message }))),
}
