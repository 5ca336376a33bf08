import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

const sendings = () => import('@/groups/composer/pendingGroupSendings')

export const groups: FeatureBindings = {
  pages: {
    '/groups': page(() => import('@/groups/list/GroupListPage'), 'GroupListPage'),
    '/groups/join': page(() => import('@/groups/list/JoinGroupPage'), 'JoinGroupPage'),
    '/group-chat': page(() => import('@/groups/room/GroupChatRoom'), 'GroupChatRoom'),
  },
  hosts: [part(() => import('@/groups/composer/GroupVoiceSender'), 'GroupVoiceSender')],
  unsent: {
    群组消息: async () => (await sendings()).countGroupSendings(),
  },
  sendUnsent: [
    async () => (await sendings()).waitForGroupSendings(),
    async () => (await import('@/groups/composer/groupVoices')).sendAllGroupVoices(),
  ],
}
