import { apiClient } from '@/core/http/apiClient'

export const artifactAssetsApi = {
  /** The images and other files that a document made by a cloud task refers to. */
  getArtifactAssets: (fileId: string) =>
    apiClient.get<{ assets: { filename: string; url: string }[] }>('/remote-jobs/artifact-assets', { fileId }),
}
