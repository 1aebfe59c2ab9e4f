import { expect, test } from 'vitest';
import { networkOf } from './limits.ts';

test.each([
  { address: '192.0.2.7', network: '192.0.2.7', why: 'one address' },
  { address: '::ffff:192.0.2.7', network: '192.0.2.7', why: 'the same, as a server for both versions sees it' },
  { address: '2001:db8:1:2:3:4:5:6', network: '2001:db8:1:2', why: 'one connection has 2^64 addresses' },
  { address: '2001:db8::6', network: '2001:db8:0:0', why: 'the same, shortened' },
  { address: '::1', network: '0:0:0:0', why: 'this machine' },
])('$address counts as $network: $why', ({ address, network }) => {
  expect(networkOf(address)).toBe(network);
});
