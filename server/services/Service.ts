/** An external service that this server uses: its address, how it is called, and what its error statuses mean. */
export interface Service {
  url: string
  /** The name of the model that the service runs. */
  model: string
  key?: string
}

export const callService = ({ url, key }: Service, path: string, body: FormData | Blob, signal: AbortSignal) =>
  fetch(`${url}/${path}`, { method: 'POST', headers: key ? { Authorization: `Bearer ${key}` } : {}, body, signal })

const MESSAGES_BY_STATUS: Partial<Record<number, string>> = {
  401: '不认这把密钥，请检查服务器的设置',
  402: '的余额不够了',
  403: '不让用这个模型，请检查服务器的设置',
  404: '里没有这个模型，请检查服务器的设置',
  413: '收不下这么多内容',
  429: '忙不过来，过一会儿再试',
}

/**
 * The message for the user when a service fails. `service` is its name in that message. No `status` means that the
 * service couldn't be reached. The error message of the service itself is never shown, because it may contain the key.
 */
export function serviceErrorMessage(service: string, status?: number, signal?: AbortSignal): string {
  if (signal?.aborted) return `${service}很久没有回音，先不等了`
  return status
    ? service + (MESSAGES_BY_STATUS[status] ?? '出了差错，过一会儿再试')
    : `连不上${service}，看看它开着没有`
}
