import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const groups: FeatureBindings = {
  pages: {
    '/groups': page(() => import('@/groups/list/GroupListPage'), 'GroupListPage'),
    '/groups/join': page(() => import('@/groups/list/JoinGroupPage'), 'JoinGroupPage'),
    '/group-chat': page(() => import('@/groups/room/GroupChatRoom'), 'GroupChatRoom'),
  },
}
