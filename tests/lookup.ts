/**
 * Playwright's own requests also look up the IPv6 address of localhost. Machines that have none ask a DNS server, which
 * can take 10 seconds, so that tests of lost replies would fail now and then.
 */
import dns from 'node:dns'

const { lookup } = dns.promises
const lookupIPv4 = (host: string, options: dns.LookupAllOptions) => lookup(host, { ...options, family: 4 })
dns.promises.lookup = lookupIPv4 as typeof lookup
