import { buildRequestHeaders, parseErrorResponse } from '@/core/http/httpCore'
import { getApiBaseUrl } from '@/core/platform/apiHost'

/**
 * The header with the version of a file. The app sends the version that the user has agreed to, and the server says
 * which one it returns.
 */
const REVISION_HEADER = 'X-Velmorine-Revision'

interface RevisionRequest {
  /** The path on the server, with its query. */
  route: string
  revision: string
  token: string
  signal: AbortSignal
}

/** Fetches exactly the version that the user has agreed to. Throws if the server sends another one. */
export async function fetchRevision({ route, revision, token, signal }: RevisionRequest): Promise<Response> {
  const answer = await fetch(getApiBaseUrl() + route, {
    headers: { ...buildRequestHeaders({ token, includeJsonContentType: false }), [REVISION_HEADER]: revision },
    cache: 'no-store',
    signal,
  })
  if (!answer.ok) throw await parseErrorResponse(answer)
  if (answer.headers.get(REVISION_HEADER) !== revision) throw new Error('无法核对下载版本，请重新确认')
  return answer
}
