/** A file that the user has agreed to download, in exactly one version. */
export interface DeliveryDownload {
  kind: 'project' | 'wechat' | 'webpage' | 'album'
  /** The path on the server. */
  route: string
  /** The path within the project. */
  path?: string
  revision: string
}

const HASH = /^[\da-f]{64}$/
const MOMENT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/

/**
 * The addresses that each type of operation may return. Results come from outside the app, so any other address is
 * refused.
 */
const DOWNLOADS = new Map<string, { kind: DeliveryDownload['kind']; route: RegExp; revision: RegExp }>([
  [
    'request_app_project_file_access',
    { kind: 'project', route: /^\/projects\/[\w-]{1,100}\/workspace\/live\/file$/, revision: HASH },
  ],
  ['export_app_wechat_record', { kind: 'wechat', route: /^\/wechat-records\/[\w-]{1,100}\/export$/, revision: MOMENT }],
  ['export_app_webpage_html', { kind: 'webpage', route: /^\/pages\/[\da-f]{24}$/, revision: HASH }],
  ['download_app_album_photo', { kind: 'album', route: /^\/upload\/[\w-]{1,150}\/content$/, revision: HASH }],
])

const PLACEHOLDER_ORIGIN = 'https://app.invalid'

export function parseDeliveryDownload(type: string, href: string): DeliveryDownload | null {
  const allowed = DOWNLOADS.get(type)
  const url = allowed && readUrl(href)
  if (!url || !allowed.route.test(url.pathname)) return null
  const revision = url.searchParams.get('revision') ?? ''
  const isProject = allowed.kind === 'project'
  if (!allowed.revision.test(revision) || [...url.searchParams].length !== (isProject ? 2 : 1)) return null
  const download = { kind: allowed.kind, route: url.pathname, revision }
  if (!isProject) return download
  const path = url.searchParams.get('path') ?? ''
  return isProjectPath(path) ? { ...download, path } : null
}

function readUrl(href: string): URL | null {
  if (!/^\/(?!\/)/.test(href)) return null
  try {
    const url = new URL(href, PLACEHOLDER_ORIGIN)
    return url.origin === PLACEHOLDER_ORIGIN && !href.includes('#') ? url : null
  } catch {
    return null
  }
}

const isProjectPath = (path: string): boolean =>
  path.length <= 1000 &&
  // oxlint-disable-next-line no-control-regex
  !/[\\:\u0000-\u001f\u007f]/.test(path) &&
  path.split('/').every((segment) => segment !== '' && segment !== '.' && segment !== '..')
