import { drawPicture, encodeCanvas } from '@/media/images/readPicture'

const LONGEST_SIDE = 512

/** Returns null if the picture can't be drawn. */
export const makeImageThumbnail = (picture: Blob): Promise<Blob | null> =>
  drawPicture(picture, LONGEST_SIDE)
    .then((canvas) => encodeCanvas(canvas, 'image/jpeg', 0.82))
    .catch(() => null)
