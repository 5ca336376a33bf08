import { apiClient } from '@/core/http/apiClient'

export const artifactAssetsApi = {
  /** The files that belong to one file made by a cloud task. */
  getArtifactAssets: (fileId: string) =>
    apiClient.get<{ assets: { filename: string; url: string }[] }>('/remote-jobs/artifact-assets', { fileId }),
}
