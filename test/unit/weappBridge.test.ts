import { describe, expect, it } from 'vitest'
import {
  bridgeRecordMatches,
  clearBridgeRecord,
  createBridgeRecord,
  markBridgeHidden,
  parseOrderId,
  readBridgeRecord,
  readBridgeSwitch,
  type BridgeStorage,
} from '@/utils/weappBridge'

const NOW = 1_700_000_000_000
const HALF_HOUR = 30 * 60 * 1000
const record = { orderId: 42, memberId: '7', nonce: 'n1', createdAt: NOW, stage: 'launched' }

function storageWith(stored: unknown): BridgeStorage & { stored: unknown } {
  const storage = {
    stored,
    read: () => storage.stored,
    save: (value: unknown) => void (storage.stored = value),
    remove: () => void (storage.stored = undefined),
  }
  return storage
}

it.each([[12, 12], ['12', 12], [0, null], ['012', null], ['1.5', null], [12.5, null], ['-3', null], [' 3', null], [1e21, null], ['9007199254740992', null], [null, null]])(
  'an order id of %j reads as %j',
  (value, id) => expect(parseOrderId(value)).toBe(id),
)

describe('a stored record', () => {
  it.each<[string, unknown, number]>([
    ['half an hour old', record, NOW + HALF_HOUR],
    ['as a text', JSON.stringify(record), NOW],
    ['without a member', { ...record, memberId: null }, NOW],
  ])('%s is valid', (_, stored, now) => {
    const storage = storageWith(stored)
    expect(readBridgeRecord(storage, now)).toMatchObject({ orderId: 42, nonce: 'n1' })
    expect(storage.stored).toBe(stored)
  })

  it.each<[string, unknown, number]>([
    ['older than half an hour', record, NOW + HALF_HOUR + 1],
    ['from the future', record, NOW - 1],
    ['with a text as order id', { ...record, orderId: '42' }, NOW],
    ['with a padded member id', { ...record, memberId: '007' }, NOW],
    ['with an overlong nonce', { ...record, nonce: 'x'.repeat(101) }, NOW],
    ['in an unknown stage', { ...record, stage: 'paid' }, NOW],
    ['that is broken text', '{"orderId":', NOW],
  ])('%s is thrown away', (_, stored, now) => {
    const storage = storageWith(stored)
    expect(readBridgeRecord(storage, now)).toBeNull()
    expect(storage.stored).toBeUndefined()
  })

  it.each([
    ['another hand-over', 'n2', undefined, true],
    ['the same hand-over of another order', 'n1', { orderId: 43, memberId: '7' }, true],
    ['the same hand-over', 'n1', { orderId: 42, memberId: '7' }, false],
    ['nothing in particular', undefined, undefined, false],
  ])('cleared for %s stays: %s', (_, nonce, of, stays) => {
    const storage = storageWith(record)
    clearBridgeRecord(storage, nonce, of)
    expect(storage.stored !== undefined).toBe(stays)
  })

  it.each([['launching', true], ['launched', true], ['entry', false], ['hidden', false]])('in stage %s is marked hidden: %s', (stage, marked) => {
    const storage = storageWith({ ...record, stage })
    const hidden = marked ? { ...record, stage: 'hidden' } : null
    expect(markBridgeHidden(storage, NOW + 5)).toEqual(hidden)
    expect(storage.stored).toEqual(hidden ?? { ...record, stage })
  })
})

it('makes a record that matches the order and the member it was made for', () => {
  const made = createBridgeRecord('42', '')
  expect(made).toMatchObject({ orderId: 42, memberId: null, stage: 'entry' })
  expect(bridgeRecordMatches(made, 42, null, made!.nonce)).toBe(true)
  expect(bridgeRecordMatches(made, 42, 7, made!.nonce)).toBe(false)
  expect(createBridgeRecord(42, 'x')).toBeNull()
})

it.each([
  ['true', undefined, true, 0],
  ['true', '2', true, 2],
  ['true', '3', false, 0],
  ['1', '1', false, 1],
  [undefined, undefined, false, 0],
])('switch "%s" with type "%s" is on: %s', (WEAPP_PAY_BRIDGE_ENABLED, WEAPP_PAY_BRIDGE_TYPE, enabled, type) => {
  expect(readBridgeSwitch({ WEAPP_PAY_BRIDGE_ENABLED, WEAPP_PAY_BRIDGE_TYPE })).toEqual({ enabled, type })
})
