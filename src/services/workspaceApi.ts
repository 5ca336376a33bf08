import { ignoreNotFound } from '@/core/http/ApiError'
import { typedApiClient, unwrapData, type TypedOptions, type TypedResult } from '@/core/http/typedApiClient'
import { writeWithRetry, writeOnce } from '@/core/http/writeOnce'
import { queries, creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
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

const ROOT = '/custom-workspace'

/** Also reloads the workspace in other tabs. */
const changing = <T>(write: Promise<T>): Promise<T> => refreshAfter(write, 'workspace')

/**
 * Returns the body of a response. Without a body it throws an error, because every route here returns one, even for a
 * deletion.
 */
const bodyOf = async <T>(answer: Promise<TypedResult<T>>): Promise<T> => unwrapData(await answer)

const read = async <T>(path: string, options?: TypedOptions): Promise<T> =>
  bodyOf(typedApiClient.GET<T>(ROOT + path, options))

const RECORDS = '/datasets/{key}/records'
const RECORD = `${RECORDS}/{id}`

/** The user's own workspace: its versions, the requests to change it, and the records in it. */
export const workspaceApi = {
  read: (signal?: AbortSignal) => read<WorkspaceState>('', { signal }),
  templates: (signal?: AbortSignal) => read<WorkspaceTemplate[]>('/templates', { signal }),
  components: (signal?: AbortSignal) => read<WorkspaceComponentCatalog>('/components', { signal }),

  history: (cursor?: string, signal?: AbortSignal) =>
    read<{ items: WorkspaceVersionEntry[]; nextCursor: string | null }>('/history', {
      params: { query: { cursor } },
      signal,
    }),
  version: (id: string, signal?: AbortSignal) =>
    read<WorkspaceVersion>('/versions/{id}', { params: { path: { id } }, signal }),
  /** A repeated request with the same `clientId` creates no second version. This is also true for `fromTemplate`. */
  compose: (spec: WorkspaceSpec, summary: string, clientId?: string) =>
    bodyOf(creates.POST<WorkspaceVersion>(`${ROOT}/versions/compose`, { body: { spec, summary, clientId } })),
  /** The template "blank" gives an empty version. */
  fromTemplate: (templateId: string, clientId?: string) =>
    bodyOf(creates.POST<WorkspaceVersion>(`${ROOT}/versions`, { body: { templateId, clientId } })),
  /** The server refuses if the live version is no longer `expectedVersionId`. */
  apply: (versionId: string, expectedVersionId: string | null) =>
    changing(bodyOf(sets.POST<unknown>(`${ROOT}/apply`, { body: { versionId, expectedVersionId } }))),

  generate: (request: WorkspaceGenerationRequest) =>
    bodyOf(sets.POST<WorkspaceGeneration>(`${ROOT}/generations`, { body: request })),
  cancel: (id: string) => bodyOf(sets.POST<unknown>(`${ROOT}/generations/{id}/cancel`, { params: { path: { id } } })),

  records: (key: string, cursor?: string, signal?: AbortSignal) =>
    read<WorkspaceRecordPage>(RECORDS, { params: { path: { key }, query: { cursor } }, signal }),
  /** The app chooses the id, so that a repeated request creates no second record. */
  createRecord: (key: string, { id, values }: Pick<WorkspaceRecord, 'id' | 'values'>) =>
    changing(
      writeWithRetry(() =>
        bodyOf(
          typedApiClient.POST<Partial<WorkspaceRecord>>(ROOT + RECORDS, {
            params: { path: { key } },
            body: { id, values },
          }),
        ),
      ),
    ),
  /**
   * Adds a record if the text clearly is one, and returns what was added. Otherwise returns an empty object. A repeated
   * request with the same `clientId` adds no second record.
   */
  async addRecordFromText(text: string, clientId: string): Promise<{ said?: string; pageId?: string }> {
    const adding = changing(
      bodyOf(
        creates.POST<{ said?: string; pageId?: string }>(`${ROOT}/records/from-text`, { body: { text, clientId } }),
      ),
    )
    // An older server doesn't know this request. The text is then sent as a request to change the workspace.
    return (await adding.catch(ignoreNotFound)) ?? {}
  },
  /**
   * The first request increases the record's revision, so a repeated one would be refused as outdated. If no response
   * arrives, `look` finds out whether the change was saved.
   */
  updateRecord: (
    key: string,
    { id, revision }: Pick<WorkspaceRecord, 'id' | 'revision'>,
    values: WorkspaceValues,
    look: () => Promise<unknown>,
  ) =>
    changing(
      writeOnce(
        () =>
          bodyOf(
            typedApiClient.PATCH<unknown>(ROOT + RECORD, { params: { path: { key, id } }, body: { revision, values } }),
          ),
        look,
      ),
    ),
  removeRecord: (key: string, { id, revision }: WorkspaceRecord) =>
    changing(
      bodyOf(
        sets.DELETE<unknown>(ROOT + RECORD, { params: { path: { key, id }, query: { revision: String(revision) } } }),
      ),
    ).catch(ignoreNotFound),
  searchRecords: (query: WorkspaceRecordQuery, signal?: AbortSignal) =>
    bodyOf(queries.POST<WorkspaceSearchResult>(`${ROOT}/records/search`, { body: query, signal })),
}
