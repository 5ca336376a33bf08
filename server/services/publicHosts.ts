/**
 * Distinguishes public hosts from this computer and its local network. An address given by a user may only lead to a
 * public host.
 */
import { lookup } from 'node:dns'
import { BlockList, isIP, type LookupFunction } from 'node:net'
import { networkInterfaces } from 'node:os'

const nonPublicIpv4 = new BlockList()
for (const [net, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
] as const)
  nonPublicIpv4.addSubnet(net, bits, 'ipv4')

/** In IPv6 only the global addresses (2000::/3) are public, except for those that contain an IPv4 address. */
const globalIpv6 = new BlockList()
globalIpv6.addSubnet('2000::', 3, 'ipv6')
const ipv4InIpv6 = new BlockList()
ipv4InIpv6.addSubnet('2001::', 23, 'ipv6')
ipv4InIpv6.addSubnet('2002::', 16, 'ipv6')

export const isPublicAddress = (address: string): boolean =>
  !isOwnNetwork(address) &&
  (isIP(address) === 4
    ? !nonPublicIpv4.check(address, 'ipv4')
    : isIP(address) === 6 && globalIpv6.check(address, 'ipv6') && !ipv4InIpv6.check(address, 'ipv6'))

/**
 * Whether the address belongs to this computer or its local network. With IPv6, all devices in a home have public
 * addresses. They begin with the same prefix, so every address with the prefix of this computer counts as local.
 */
function isOwnNetwork(address: string): boolean {
  const network = new BlockList()
  for (const { address: own, family, internal } of Object.values(networkInterfaces()).flatMap((each) => each ?? []))
    if (family === 'IPv4') network.addAddress(own)
    else if (!internal) network.addSubnet(own, 56, 'ipv6')
  return network.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4')
}

/**
 * A DNS lookup that accepts public addresses only. The request uses the address that was checked, because a second
 * lookup of the same name could return another one.
 */
export const lookupPublic: LookupFunction = (host, options, done) =>
  lookup(host, { ...options, all: true }, (failure, found) => {
    if (failure) done(failure, '', 0)
    else if (!found[0] || !found.every(({ address }) => isPublicAddress(address)))
      done(new Error('no public host'), '', 0)
    else if (options.all) done(null, found)
    else done(null, found[0].address, found[0].family)
  })
