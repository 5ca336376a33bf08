import { buildRequestHeaders, parseErrorResponse } from '@/core/http/httpCore'
import { getApiBaseUrl } from '@/core/platform/apiHost'

/** The server says with it which state of a thing it sends; the user has agreed to one state only. */
const REVISION_HEADER = 'X-Velmorine-Revision'

interface RevisionRequest {
  /** On the server, with its query. */
  route: string
  revision: string
  token: string
  signal: AbortSignal
}

/** Fetches exactly the state that was agreed on; another one is refused. */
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
