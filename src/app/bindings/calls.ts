/*
 * Provides the call pages, the call card in the chat and the sender that delivers a call record
 * saved while offline.
 */
import type { FeatureBindings } from './FeatureBindings'
import { card, page } from './lazyParts'

export const calls: FeatureBindings = {
  pages: {
    '/call': page(() => import('@/calls/screen/CallPage'), 'CallPage'),
    '/call/records': page(() => import('@/calls/records/CallRecordsPage'), 'CallRecordsPage'),
  },
  outboxSenders: { 'call-record': async () => (await import('@/calls/call/finishCallRecord')).sendWaitingCall },
  cards: { call: card(() => import('@/calls/records/CallCard'), 'CallCard') },
}
