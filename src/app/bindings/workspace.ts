import type { FeatureBindings } from './FeatureBindings'
import { card, page } from './lazyParts'

export const workspace: FeatureBindings = {
  pages: {
    '/custom': page(() => import('@/workspace/page/CustomWorkspacePage'), 'CustomWorkspacePage'),
    '/custom/edit': page(() => import('@/workspace/design/CustomWorkspaceEditor'), 'CustomWorkspaceEditor'),
    '/pages': page(() => import('@/workspace/webpages/WebPageViewPage'), 'WebPageViewPage'),
    '/pages/list': page(() => import('@/workspace/webpages/WebPagesPage'), 'WebPagesPage'),
  },
  cards: { webpage: card(() => import('@/workspace/webpages/card/WebPageCard'), 'WebPageCard') },
}
