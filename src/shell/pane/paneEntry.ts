import { hasApkExtension } from './installerPackages'

/** An entry that the detail pane can show. */
export type DetailPaneEntry = { href?: string } & (
  | { kind: 'file'; fileId: string; filename: string; fileUrl?: string; fileSize?: number; vaultMode?: boolean }
  | { kind: 'image'; key: string; urls: string[]; index: number; title?: string; vaultMode?: boolean }
  | { kind: 'webpage'; pageId: string; title?: string; url?: string }
  | { kind: 'media'; key: string; mediaKind: 'video' | 'audio'; title?: string }
  | { kind: 'workspace'; jobId: string; title?: string }
  | { kind: 'entity'; entity: string; id: string; title: string }
)

export type DetailPaneKind = DetailPaneEntry['kind']

const KINDS: readonly DetailPaneKind[] = ['file', 'image', 'webpage', 'media', 'workspace', 'entity']

/** Two entries with the same key show the same content, so the stack never contains both. */
export function detailPaneEntryKey(entry: DetailPaneEntry): string {
  switch (entry.kind) {
    case 'file':
      return `file:${entry.fileId}`
    case 'webpage':
      return `webpage:${entry.pageId}`
    case 'workspace':
      return `workspace:${entry.jobId}`
    case 'entity':
      return `entity:${entry.entity}:${entry.id}`
    default:
      return `${entry.kind}:${entry.key}`
  }
}

/** The id of the record or file that the entry shows. */
export function paneRecordId(entry: DetailPaneEntry): string {
  if (entry.kind === 'file') return entry.fileId
  if (entry.kind === 'webpage') return entry.pageId
  return entry.kind === 'entity' ? entry.id : ''
}

/** Returns the entry with a new title, or the same entry if it already has this title. */
export function withPaneTitle(entry: DetailPaneEntry, title: string): DetailPaneEntry {
  if (detailPaneTitle(entry) === title) return entry
  return entry.kind === 'file' ? { ...entry, filename: title } : { ...entry, title }
}

export function detailPaneTitle(entry: DetailPaneEntry): string {
  switch (entry.kind) {
    case 'file':
      return entry.filename
    case 'image':
      return entry.title || '图片'
    case 'webpage':
      return entry.title || '网页'
    case 'media':
      return entry.title || (entry.mediaKind === 'video' ? '视频' : '音频')
    case 'workspace':
      return entry.title || '工作区'
    case 'entity':
      return entry.title
  }
}

export const paneSupportsFullscreen = (entry: DetailPaneEntry | undefined): boolean =>
  entry?.kind === 'file' || entry?.kind === 'webpage'

export type PaneAction = 'share' | 'download' | 'refresh'

export function paneActionsFor(entry: DetailPaneEntry | undefined): PaneAction[] {
  if (entry?.kind === 'webpage') return ['refresh', 'share']
  if (entry?.kind !== 'file' || entry.vaultMode) return []
  return hasApkExtension(entry.filename) ? ['download'] : ['share', 'download']
}

/** Reads the query parameter "pane". */
export function parsePaneParam(value: string | null): { kind: DetailPaneKind; key: string } | undefined {
  const cut = value?.indexOf(':') ?? -1
  const kind = KINDS.find((known) => known === value?.slice(0, cut))
  const key = value?.slice(cut + 1)
  return cut > 0 && kind && key ? { kind, key } : undefined
}

/** Types of records that can be restored from a URL, each with the title to show until the record is loaded. */
const ENTITY_TITLES = {
  diary: '日记',
  goal: '目标',
  task: '云任务',
  star: '岚汐',
  message: '消息',
  todo: '待办',
  project: '项目',
}

export type PaneRecordName = keyof typeof ENTITY_TITLES

export function entityFromPaneParam(value: string | null): DetailPaneEntry | undefined {
  const param = parsePaneParam(value)
  const [entity = '', ...rest] = param?.kind === 'entity' ? param.key.split(':') : []
  const id = rest.join(':')
  const title = Object.prototype.hasOwnProperty.call(ENTITY_TITLES, entity)
    ? ENTITY_TITLES[entity as PaneRecordName]
    : undefined
  return title && id ? { kind: 'entity', entity, id, title } : undefined
}

const MAX_PANE_STACK = 3

type Stack = readonly DetailPaneEntry[]

/** Replaces the whole stack with one entry. If that entry is already shown, the stack stays as it is. */
export function openEntryInStack(stack: Stack, entry: DetailPaneEntry): Stack {
  const top = stack[stack.length - 1]
  return top && detailPaneEntryKey(top) === detailPaneEntryKey(entry) ? stack : [entry]
}

/** Adds an entry on top of the stack. If there are too many, the oldest one is removed. */
export const pushEntryOnStack = (stack: Stack, entry: DetailPaneEntry): Stack =>
  [...stack.filter((other) => detailPaneEntryKey(other) !== detailPaneEntryKey(entry)), entry].slice(-MAX_PANE_STACK)

export const popEntryFromStack = (stack: Stack): Stack => stack.slice(0, -1)
