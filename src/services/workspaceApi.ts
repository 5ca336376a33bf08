import { unlessGone } from '@/core/http/ApiError'
import { typedApiClient, unwrapData, type TypedOptions } from '@/core/http/typedApiClient'
import type {
  WorkspaceComponentCatalog,
  WorkspaceGeneration,
  WorkspaceGenerationRequest,
  WorkspaceRecord,
  WorkspaceRecordPage,
  WorkspaceRecordQuery,
  WorkspaceSearchResult,
  WorkspaceSpec,
  WorkspaceState,
  WorkspaceTemplate,
  WorkspaceValues,
  WorkspaceVersion,
  WorkspaceVersionEntry,
} from './workspaceRecords'

type Verb = 'GET' | 'POST' | 'PATCH' | 'DELETE'

/** Every answer has a body, also that to a deletion. */
const call = async <T>(verb: Verb, path: string, options?: TypedOptions): Promise<T> =>
  unwrapData(await typedApiClient[verb]<T>(`/custom-workspace${path}`, options))

const RECORDS = '/datasets/{key}/records'
const RECORD = `${RECORDS}/{id}`

/** The user's own workspace: its versions, the requests to change it, and the records in it. */
export const workspaceApi = {
  read: (signal?: AbortSignal) => call<WorkspaceState>('GET', '', { signal }),
  templates: (signal?: AbortSignal) => call<WorkspaceTemplate[]>('GET', '/templates', { signal }),
  components: (signal?: AbortSignal) => call<WorkspaceComponentCatalog>('GET', '/components', { signal }),

  history: (cursor?: string, signal?: AbortSignal) =>
    call<{ items: WorkspaceVersionEntry[]; nextCursor: string | null }>('GET', '/history', {
      params: { query: { cursor } },
      signal,
    }),
  version: (id: string, signal?: AbortSignal) =>
    call<WorkspaceVersion>('GET', '/versions/{id}', { params: { path: { id } }, signal }),
  /** Sent again with the same `clientId`, both give the version that stands already. */
  compose: (spec: WorkspaceSpec, summary: string, clientId?: string) =>
    call<WorkspaceVersion>('POST', '/versions/compose', { body: { spec, summary, clientId } }),
  /** "blank" gives an empty version. */
  fromTemplate: (templateId: string, clientId?: string) =>
    call<WorkspaceVersion>('POST', '/versions', { body: { templateId, clientId } }),
  /** Refused when the live version is no longer the expected one. */
  apply: (versionId: string, expectedVersionId: string | null) =>
    call<unknown>('POST', '/apply', { body: { versionId, expectedVersionId } }),

  generate: (request: WorkspaceGenerationRequest) =>
    call<WorkspaceGeneration>('POST', '/generations', { body: request }),
  cancel: (id: string) => call<unknown>('POST', '/generations/{id}/cancel', { params: { path: { id } } }),

  records: (key: string, cursor?: string, signal?: AbortSignal) =>
    call<WorkspaceRecordPage>('GET', RECORDS, { params: { path: { key }, query: { cursor } }, signal }),
  /** The device gives the id, so that a repeated request makes no second record. */
  createRecord: (key: string, { id, values }: Pick<WorkspaceRecord, 'id' | 'values'>) =>
    call<Partial<WorkspaceRecord>>('POST', RECORDS, { params: { path: { key } }, body: { id, values } }),
  updateRecord: (key: string, { id, revision }: Pick<WorkspaceRecord, 'id' | 'revision'>, values: WorkspaceValues) =>
    call<unknown>('PATCH', RECORD, { params: { path: { key, id } }, body: { revision, values } }),
  removeRecord: (key: string, { id, revision }: WorkspaceRecord) =>
    call<unknown>('DELETE', RECORD, { params: { path: { key, id }, query: { revision: String(revision) } } }).catch(
      unlessGone,
    ),
  searchRecords: (query: WorkspaceRecordQuery, signal?: AbortSignal) =>
    call<WorkspaceSearchResult>('POST', '/records/search', { body: query, signal }),
}
