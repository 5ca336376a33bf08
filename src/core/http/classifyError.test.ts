import { ApiError } from './ApiError'
import { classifyError, isTokenExpired } from './classifyError'
import { markTransportFailure } from './transportFailure'

const tokenWith = (claims: object) => `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.y`
const tokenUntil = (seconds: number) => tokenWith({ name: '岚汐', exp: Math.floor(Date.now() / 1000) + seconds })

test.each([
  [new ApiError('', 401, '', 'token_revoked'), undefined, 'revoked'],
  [new ApiError('', 401), tokenUntil(60), 'transient-auth'],
  [new ApiError('', 401), tokenUntil(-60), 'expired'],
  [new ApiError('', 401), undefined, 'expired'],
  [new ApiError('', 403), undefined, 'forbidden'],
  [new ApiError('', 404), undefined, 'business'],
  [new ApiError('', 408), undefined, 'transport'],
  [new ApiError('', 429), undefined, 'gateway'],
  [new ApiError('', 502), undefined, 'gateway'],
  [new ApiError('', 0, '', 'ABORTED'), undefined, 'business'],
  [new ApiError('', 0, '', 'OFFLINE'), undefined, 'transport'],
  [new ApiError('', 200, 'InvalidResponse'), undefined, 'malformed'],
  [new SyntaxError(), undefined, 'malformed'],
  [new TypeError('Failed to fetch'), undefined, 'transport'],
  [markTransportFailure(new TypeError('似乎已断开与互联网的连接。')), undefined, 'transport'],
  [new TypeError("Cannot read properties of undefined (reading 'connection')"), undefined, 'business'],
])('%o is %s', (failure, token, kind) => {
  expect(classifyError(failure, token)).toBe(kind)
})

test.each(['no token', 'x.%%%.y', tokenWith({}), tokenWith({ exp: 'soon' })])('%s is no valid token', (token) => {
  expect(isTokenExpired(token)).toBe(true)
})
