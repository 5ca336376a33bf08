import type { FeatureBindings } from './FeatureBindings'
import { PAGE_PRELOADS, part, segment } from './lazyParts'

const FilePane = segment(() => import('@/previews/FilePreviewPane'), 'FilePreviewPane')
const FileActions = part(() => import('@/previews/FilePaneActions'), 'FilePaneActions')
const WebpagePane = segment(() => import('@/previews/webpages/WebpagePreviewPane'), 'WebpagePreviewPane')
const WebpageActions = part(() => import('@/previews/webpages/WebpagePaneActions'), 'WebpagePaneActions')
// Opening a file always needs the code of this sheet, even if the detail pane shows the file.
PAGE_PRELOADS.unshift(() => import('@/previews/sheet/FilePreviewSheet'))

export const previews: FeatureBindings = {
  paneKinds: {
    file: {
      view: ({ entry }) => <FilePane entry={entry} />,
      actions: (props) => <FileActions key={props.entry.fileId} {...props} />,
    },
    webpage: {
      view: ({ entry }) => <WebpagePane entry={entry} />,
      actions: (props) => <WebpageActions key={props.entry.pageId} {...props} />,
    },
  },
  hosts: [part(() => import('@/previews/sheet/PaneFileSheet'), 'PaneFileSheet')],
  cleaners: { 文件预览: async () => (await import('@/previews/loading/previewCache')).dropPreviews() },
}
