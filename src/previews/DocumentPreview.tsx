/*
 * Chooses a renderer by the kind of a file and shows a spinner until its code has arrived. One
 * table maps kinds to render functions and also answers whether a kind can be previewed, so the
 * two can't disagree. Chat records and overly large documents take detours: the former fall back
 * to the plain archive view, the latter are replaced by a notice that the renderer receives in
 * advance.
 */
import { Suspense, type ComponentType, type ReactNode } from 'react'
import { isWechatRecordZipName } from '@/media/files/chatRecordNames'
import type { FileKind } from '@/media/files/fileKinds'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { chatRecordPreview } from './archive/chatRecordPreview'
import type { OpenedEntry } from './archive/ZipPreview'
import { PreviewDownloadFallback, PreviewFailed, PreviewNotice, PreviewSpinner } from './frame/PreviewNotices'

/** Loads a renderer only when a file of its kind is opened, because some renderers are larger than the app itself. */
const renderer = <Name extends string, Props extends object>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) =>
  lazyWithFallback<Props>(
    async () => (await load())[name],
    () => <PreviewNotice text="预览还没有取到，联网后会自动显示" />,
  )

/**
 * The import paths are written out in each call, since bundlers need literal paths to split the
 * renderers into separate chunks.
 */
const Pdf = renderer(() => import('./pdf/PdfPreview'), 'PdfPreview')
const Docx = renderer(() => import('./documents/DocxPreview'), 'DocxPreview')
const Xlsx = renderer(() => import('./documents/XlsxPreview'), 'XlsxPreview')
const Text = renderer(() => import('./documents/TextPreview'), 'TextPreview')
const Markdown = renderer(() => import('./documents/MarkdownPreview'), 'MarkdownPreview')
const Html = renderer(() => import('./documents/HtmlPreview'), 'HtmlPreview')
const Code = renderer(() => import('./code/CodePreview'), 'CodePreview')
const Pptx = renderer(() => import('./slides/PptxPreview'), 'PptxPreview')
const Zip = renderer(() => import('./archive/ZipPreview'), 'ZipPreview')

interface DocumentPreviewProps {
  blob: Blob
  filename: string
  fileId?: string
  serverFileId?: string
  vaultMode?: boolean
  landscape?: boolean
  onOpenEntry?: (entry: OpenedEntry) => void
  onDownload?: () => void
}

/**
 * Shown instead of a document that would block the page for minutes. A file from an archive has no `fileId`, so
 * `PreviewFailed` offers its download instead.
 */
function TooLargeNotice({ fileId, ...file }: DocumentPreviewProps) {
  if (!fileId) return <PreviewFailed text="文件内容过多，请用其他应用打开" />
  // `fileId` is passed separately because the check above has narrowed it to a string, which the
  // type of the remaining props can't express.
  return <PreviewDownloadFallback {...file} fileId={fileId} text="文件内容过多，请下载后查看" />
}

const Archive = ({ blob, onOpenEntry }: DocumentPreviewProps) => <Zip {...{ blob, onOpenEntry }} />

function ChatRecord(props: DocumentPreviewProps) {
  // Read at render time. As long as no view is present, a chat record opens like any other
  // archive.
  const { View } = chatRecordPreview
  if (!View) return <Archive {...props} />
  // This view gets the server's id as its `fileId`, not the `fileId` from the props.
  const { blob, filename, serverFileId, vaultMode, onOpenEntry } = props
  return (
    <Suspense fallback={<PreviewSpinner text="正在加载…" />}>
      <View {...{ blob, filename, onOpenEntry }} fileId={serverFileId} isPrivate={vaultMode} />
    </Suspense>
  )
}

/**
 * The entries are functions, so creating the table renders nothing and loads no renderer.
 */
const RENDERERS: Partial<Record<FileKind, (props: DocumentPreviewProps) => ReactNode>> = {
  pdf: ({ blob }) => <Pdf blob={blob} />,
  // The notice is handed over as an element, because only the renderer finds out whether the
  // content is too large.
  docx: (props) => <Docx blob={props.blob} tooLargeNotice={<TooLargeNotice {...props} />} />,
  xlsx: ({ blob }) => <Xlsx blob={blob} />,
  text: ({ blob }) => <Text blob={blob} />,
  markdown: ({ blob, fileId, vaultMode }) => <Markdown {...{ blob, fileId, vaultMode }} />,
  html: ({ blob }) => <Html blob={blob} />,
  code: ({ blob, filename }) => <Code {...{ blob, filename }} />,
  // Both presentation kinds use the same renderer.
  ppt: (props) => <Pptx blob={props.blob} landscape={props.landscape} tooLargeNotice={<TooLargeNotice {...props} />} />,
  pptx: (props) => (
    <Pptx blob={props.blob} landscape={props.landscape} tooLargeNotice={<TooLargeNotice {...props} />} />
  ),
  // The kind is the same for both, so only the file name tells a chat record from an ordinary
  // archive.
  zip: (props) => (isWechatRecordZipName(props.filename) ? <ChatRecord {...props} /> : <Archive {...props} />),
}

/**
 * Tests for the key only, so adding an entry to the table is enough to make a kind count as a
 * document.
 */
export const isDocumentKind = (kind: FileKind): boolean => kind in RENDERERS

/** Shows a document with the renderer for its kind, and nothing for kinds without one. */
export function DocumentPreview({ kind, ...props }: DocumentPreviewProps & { kind: FileKind }) {
  // The entry is called as a plain function, not mounted as a component. Hooks in it would belong
  // to `DocumentPreview` and change with the kind, so they must stay in components such as
  // `ChatRecord`.
  return <Suspense fallback={<PreviewSpinner />}>{RENDERERS[kind]?.(props)}</Suspense>
}
