import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import type { DiaryPhoto } from '../../reading/diaryPhotos'
import type { DiaryFormPhoto } from '../diaryForm'
import { prepareDiaryImage, uploadDiaryImage, type ChosenPhoto } from './uploadDiaryImage'

interface PhotosPage {
  /** How many are on their way. */
  count: (uploading: number) => void
  /** One has arrived. */
  take: (photo: DiaryPhoto) => void
  /** The draft has to hold others than before. */
  keep: () => void
}

/** Photos that were chosen for a diary and are not at the server yet. */
export class PhotosUnderWay {
  private uploading = 0
  private preparing: Promise<unknown> = Promise.resolve()
  private sending: Promise<void> = Promise.resolve()
  /** In the order in which they were chosen, each with whether the draft has it. */
  private readonly chosen = new Map<ChosenPhoto, boolean>()
  private isLeft = false

  constructor(private readonly page: PhotosPage) {}

  /** What the draft has to hold until they have arrived, by their ids on this device. */
  get kept(): DiaryFormPhoto[] {
    return [...this.chosen].flatMap(([{ id, width, height }, isKept]) => (isKept ? { id, url: '', width, height } : []))
  }

  /** The page is open, and has read its draft. */
  hold(): void {
    this.isLeft = false
    for (const [photo, isKept] of this.chosen) if (isKept) this.chosen.delete(photo)
  }

  /** The page is left. Its last draft brings the photos that it has into the diary. */
  release(): void {
    this.isLeft = true
  }

  /** One after another, in the order in which they were chosen. */
  add(files: readonly File[]): void {
    this.count(files.length)
    for (const file of files) {
      const preparing = this.preparing.then(() => this.prepare(file))
      this.preparing = preparing
      this.sending = this.sending.then(async () => {
        const photo = await preparing
        if (photo) await this.send(photo, file.name)
        this.count(-1)
      })
    }
  }

  private count(change: number): void {
    this.uploading += change
    this.page.count(this.uploading)
  }

  private async prepare(file: File): Promise<ChosenPhoto | undefined> {
    try {
      const photo = await prepareDiaryImage(file)
      this.chosen.set(photo, false)
      void photo.keeping.then((isKept) => {
        if (!isKept || this.isLeft || !this.chosen.has(photo)) return
        this.chosen.set(photo, true)
        this.page.keep()
      })
      return photo
    } catch (failure) {
      tellOfFailure(file.name, failure)
      return undefined
    }
  }

  private async send(photo: ChosenPhoto, name: string): Promise<void> {
    const isWithDraft = () => !this.chosen.has(photo) || (this.isLeft && this.chosen.get(photo))
    if (isWithDraft()) return
    try {
      const arrived = await uploadDiaryImage(photo)
      if (isWithDraft()) return
      this.chosen.delete(photo)
      this.page.take(arrived)
    } catch (failure) {
      // With its diary it is tried again, and what becomes of that is told there.
      if (isWithDraft()) return
      this.chosen.delete(photo)
      tellOfFailure(name, failure)
      void photo.keeping.then(() => fileStorageService.deleteFile(photo.id)).catch(() => undefined)
    }
    this.page.keep()
  }
}

/** Among many photos a missing one is easily overlooked. */
function tellOfFailure(name: string, failure: unknown): void {
  appLogger.error('[CreateDiary] Failed to upload image', { error: failureText(failure) })
  toast.error(`「${name}」未能加入日记`, { description: messageOf(failure, '') || undefined })
}
