/** What the refusal of a service means for the user. What it says itself is told nowhere: it may repeat the key. */
const OF_STATUS: Partial<Record<number, string>> = {
  401: '不认这把密钥，请检查服务器的设置',
  402: '的余额不够了',
  403: '不让用这个模型，请检查服务器的设置',
  404: '里没有这个模型，请检查服务器的设置',
  413: '收不下这么多内容',
  429: '忙不过来，过一会儿再试',
}

/** `service` is what the user calls it. Without a status it can't be reached. */
export const sayRefusal = (service: string, status?: number): string =>
  status ? service + (OF_STATUS[status] ?? '出了差错，过一会儿再试') : `连不上${service}，看看它开着没有`
