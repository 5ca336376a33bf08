import { drawPicture, encodeCanvas } from '@/media/images/readPicture'

const MAX_SIDE_PX = 512

/** Returns null if the picture can't be drawn. */
export const makeImageThumbnail = (picture: Blob): Promise<Blob | null> =>
  drawPicture(picture, MAX_SIDE_PX)
    .then((canvas) => encodeCanvas(canvas, 'image/jpeg', 0.82))
    .catch(() => null)
