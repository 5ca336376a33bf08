import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import type { DiaryPhoto } from '../../reading/diaryPhotos'
import { prepareDiaryImage, uploadDiaryImage, type ChosenPhoto } from './uploadDiaryImage'

interface PhotosPage {
  /** Reports how many photos are being uploaded. */
  count: (uploading: number) => void
  /** Adds a photo to the diary. */
  take: (photo: DiaryPhoto) => void
  /** Called when the photos in `kept` have changed, so that the page stores its draft again. */
  keep: () => void
}

/** Photos that were chosen for a diary and are not uploaded yet. */
export class PendingPhotos {
  private preparing: Promise<unknown> = Promise.resolve()
  private sending: Promise<void> = Promise.resolve()
  /** The chosen files in their order. The value is the photo, once this device has stored the file. */
  private readonly chosen = new Map<File, DiaryPhoto | undefined>()

  constructor(private readonly page: PhotosPage) {}

  /** The photos that this device has stored. The draft has to contain them until they are uploaded. */
  get kept(): DiaryPhoto[] {
    return [...this.chosen.values()].filter((photo) => photo !== undefined)
  }

  /** Called when the page is left. The stored photos become part of the diary at once, and are uploaded with it. */
  release(): void {
    for (const [file, photo] of this.chosen) if (photo) this.settle(file, photo)
  }

  /** Uploads the files one after the other, in the order in which they were chosen. */
  add(files: readonly File[]): void {
    for (const file of files) {
      this.chosen.set(file, undefined)
      const preparing = this.preparing.then(() => this.prepare(file))
      this.preparing = preparing
      this.sending = this.sending.then(async () => {
        const photo = await preparing
        if (photo && this.chosen.has(file)) await this.send(file, photo)
      })
    }
    this.page.count(this.chosen.size)
  }

  /** Removes a file from the pending ones. Adds `photo` to the diary; without `photo` the upload has failed. */
  private settle(file: File, photo?: DiaryPhoto): void {
    this.chosen.delete(file)
    if (photo) this.page.take(photo)
    this.page.count(this.chosen.size)
    this.page.keep()
  }

  private async prepare(file: File): Promise<ChosenPhoto | undefined> {
    try {
      const photo = await prepareDiaryImage(file)
      const { id, width, height } = photo
      void photo.keeping.then((isKept) => {
        if (!isKept || !this.chosen.has(file)) return
        this.chosen.set(file, { id, url: '', width, height })
        this.page.keep()
      })
      return photo
    } catch (failure) {
      this.settle(file)
      reportFailure(file.name, failure)
      return undefined
    }
  }

  private async send(file: File, photo: ChosenPhoto): Promise<void> {
    try {
      const arrived = await uploadDiaryImage(photo)
      if (this.chosen.has(file)) this.settle(file, arrived)
    } catch (failure) {
      // The user has left the page. The photo is uploaded again with the diary, so no error is shown yet.
      if (!this.chosen.has(file)) return
      this.settle(file)
      reportFailure(file.name, failure)
      void photo.keeping.then(() => fileStorageService.deleteFile(photo.id)).catch(() => undefined)
    }
  }
}

/** The error message contains the name of the file, because one missing photo among many is easily overlooked. */
function reportFailure(name: string, failure: unknown): void {
  appLogger.error('[CreateDiary] Failed to upload image', { error: failureText(failure) })
  toast.error(`「${name}」未能加入日记`, { description: messageOf(failure, '') || undefined })
}
