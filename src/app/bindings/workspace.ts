import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const drive: FeatureBindings = {
  pages: {
    '/pages': page(() => import('@/workspace/webpages/WebPageViewPage'), 'WebPageViewPage'),
    '/pages/list': page(() => import('@/workspace/webpages/WebPagesPage'), 'WebPagesPage'),
  },
  cleaners: { 网盘清理标记: async () => (await import('@/services/driveCache')).clearDriveItemPurges() },
}
