const pad = (value: number, length = 2): string => String(value).padStart(length, '0')

/** For example 岚汐记_20240503_101522123.zip */
export function buildExportFileName(at: Date): string {
  const day = `${at.getFullYear()}${pad(at.getMonth() + 1)}${pad(at.getDate())}`
  const time = `${pad(at.getHours())}${pad(at.getMinutes())}${pad(at.getSeconds())}${pad(at.getMilliseconds(), 3)}`
  return `岚汐记_${day}_${time}.zip`
}
