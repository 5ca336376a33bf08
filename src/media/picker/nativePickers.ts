import type { CameraPlugin, CameraResultType, CameraSource } from '@capacitor/camera'
import { registerPlugin } from '@capacitor/core'
import type { FilePickerPlugin } from '@capawesome/capacitor-file-picker'

/** By their names: the packages' own code is for browsers, which pick without them. */
export const nativePickers = {
  camera: registerPlugin<CameraPlugin>('Camera'),
  filePicker: registerPlugin<FilePickerPlugin>('FilePicker'),
}

export const PHOTO_OPTIONS = {
  quality: 90,
  allowEditing: false,
  resultType: 'dataUrl' as CameraResultType,
  source: 'CAMERA' as CameraSource,
}
