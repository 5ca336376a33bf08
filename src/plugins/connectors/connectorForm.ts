import type { ConnectorConnection, ConnectorVendor, Credentials } from '@/services/ConnectorsApi'

/** The server lists this field for connections that the user has authorised at Feishu, without entering credentials. */
const OAUTH_FIELD = 'feishu_oauth'

export const isAuthorised = ({ configuredFields }: ConnectorConnection): boolean =>
  configuredFields.includes(OAUTH_FIELD)

/** A default name that isn't used yet: "飞书", then "飞书 2". */
export function freeName({ name }: ConnectorVendor, connections: readonly ConnectorConnection[]): string {
  const isTaken = (wished: string) => connections.some((connection) => connection.name === wished)
  let wished = name
  for (let number = 2; isTaken(wished); number++) wished = `${name} ${number}`
  return wished
}

/** Only the fields that the user has filled in. */
export const typedCredentials = (credentials: Credentials): Credentials =>
  Object.fromEntries(Object.entries(credentials).filter(([, value]) => value.trim()))

export const isComplete = ({ credentialFields }: ConnectorVendor, credentials: Credentials): boolean =>
  credentialFields.every(({ key, required }) => !required || !!credentials[key]?.trim())
