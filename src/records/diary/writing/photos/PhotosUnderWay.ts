import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import type { DiaryPhoto } from '../../reading/diaryPhotos'
import { prepareDiaryImage, uploadDiaryImage, type ChosenPhoto } from './uploadDiaryImage'

interface PhotosPage {
  /** How many are on their way. */
  count: (uploading: number) => void
  /** One belongs to the diary now. */
  take: (photo: DiaryPhoto) => void
  /** Others than before are kept on the device. */
  keep: () => void
}

/** Photos that were chosen for a diary and are not at the server yet. */
export class PhotosUnderWay {
  private preparing: Promise<unknown> = Promise.resolve()
  private sending: Promise<void> = Promise.resolve()
  /** In the order in which they were chosen, each as the device has it, once it does. */
  private readonly chosen = new Map<File, DiaryPhoto | undefined>()

  constructor(private readonly page: PhotosPage) {}

  /** What the draft has to hold until they have arrived, by their ids on this device. */
  get kept(): DiaryPhoto[] {
    return [...this.chosen.values()].filter((photo) => photo !== undefined)
  }

  /** The page is left: what the device has belongs to the diary at once, and goes up with it. */
  release(): void {
    for (const [file, photo] of this.chosen) if (photo) this.settle(file, photo)
  }

  /** One after another, in the order in which they were chosen. */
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

  /** It is on its way no more. Without a photo it was refused. */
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
      tellOfFailure(file.name, failure)
      return undefined
    }
  }

  private async send(file: File, photo: ChosenPhoto): Promise<void> {
    try {
      const arrived = await uploadDiaryImage(photo)
      if (this.chosen.has(file)) this.settle(file, arrived)
    } catch (failure) {
      // With its diary it is tried again, and what becomes of that is told there.
      if (!this.chosen.has(file)) return
      this.settle(file)
      tellOfFailure(file.name, failure)
      void photo.keeping.then(() => fileStorageService.deleteFile(photo.id)).catch(() => undefined)
    }
  }
}

/** Among many photos a missing one is easily overlooked. */
function tellOfFailure(name: string, failure: unknown): void {
  appLogger.error('[CreateDiary] Failed to upload image', { error: failureText(failure) })
  toast.error(`「${name}」未能加入日记`, { description: messageOf(failure, '') || undefined })
}
