/*
 * Checks that versions are compared part by part as numbers, so 1.1.10 is newer than 1.1.9, and
 * that an additional part makes 1.2.0 newer than 1.2.
 */
import { expect, test } from 'vitest'
import { versionCompare } from './version'

test.each([
  ['1.1.6', '1.1.6', false],
  [' 1.1.7 ', '1.1.6', true],
  ['1.1.10', '1.1.9', true],
  ['1.9', '1.10.1', false],
  ['1.2.0', '1.2', true],
  ['1.2', '1.2.0', false],
  ['V1.2.3 build 5', '1.2.2', true],
  ['2.0.0', '9.9.9', false],
  ['2', '1.9', true],
  ['beta', '1.0', false],
  ['', '1.1.6', true],
])('%j is newer than %j: %s', (first, second, newer) => expect(versionCompare(first, second)).toBe(newer))
