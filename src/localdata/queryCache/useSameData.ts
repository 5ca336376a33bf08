import { useState } from 'react'

/**
 * Returns the earlier data as long as new ones have the same content. A query is repeated after every change of any
 * record. Without this, a map would then be drawn anew, although nothing on it has changed.
 */
export function useSameData<Data>(data: Data): Data {
  const [held, setHeld] = useState(data)
  const isSame = held === data || JSON.stringify(held) === JSON.stringify(data)
  if (!isSame) setHeld(data)
  return isSame ? held : data
}
