import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { scanNext } from '@/app/pages/scan/nextScan'
import { useScanPage } from '@/app/pages/scan/useScanPage'
import { useSystemStore } from '@/stores/system'
import { android, playAndroid } from './support/android'
import { openPage } from './support/framework'
import { phone } from './support/phone'

const SCAN = '/app/pages/scan/index'
const DENIED = '未开启相机权限，无法扫码，请在系统设置中开启「相机」权限'
let now = Date.parse('2026-05-01')

beforeEach(() => {
  // The way to the settings is offered once in three seconds.
  vi.useFakeTimers({ now: (now += 100_000) })
  playAndroid()
  android.setting = 'authorized'
  useSystemStore().site = { wap_url: 'https://shop.test' }
  phone.answers.scanCode = new Error('cancel')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

const scans = () => phone.asked('scanCode').length
const wait = (ms = 600) => vi.advanceTimersByTimeAsync(ms)

async function open() {
  await uni.navigateTo({ url: SCAN })
  const { page, fire } = openPage(useScanPage)
  fire('onLoad')
  fire('onShow')
  await wait()
  return {
    page, fire,
    scan(answer: unknown) {
      phone.answers.scanCode = answer
      void page.startScan(true)
      return wait(1)
    },
  }
}

it('opens the scanner by itself; closing it says nothing, another failure does', async () => {
  const { page, scan } = await open()
  expect([scans(), phone.toasts(), page.hasScanned.value]).toEqual([1, [], true])
  await scan(new Error('no module'))
  await scan({ result: ' ' })
  expect(phone.toasts()).toEqual(['扫码失败，请重试', '该码为微信小程序码，请使用微信扫一扫打开'])
  expect(page.result.value).toBe('')
})

it('follows what it knows, and says of each text anew whether it did', async () => {
  const { page, scan } = await open()
  await scan({ result: '一段文字' })
  expect([page.result.value, page.unrecognized.value, phone.pages.length]).toEqual(['一段文字', true, 2])
  await scan({ result: 'https://shop.test/addon/shop/pages/goods/detail?sku_id=5' })
  expect(phone.pages.at(-1)?.$page.fullPath).toBe('/addon/shop/pages/goods/detail?sku_id=5')
  expect([page.result.value, page.unrecognized.value]).toEqual([expect.stringContaining('sku_id=5'), false])
})

it('opens a link of the shop that was scanned before the shop\'s address had come', async () => {
  useSystemStore().site = null
  const { page, scan } = await open()
  await scan({ result: 'https://shop.test/addon/shop/pages/goods/detail?sku_id=5' })
  expect([page.unrecognized.value, phone.pages.length]).toEqual([false, 2])
  useSystemStore().site = { wap_url: 'https://shop.test' }
  await wait()
  expect(phone.pages.at(-1)?.$page.fullPath).toBe('/addon/shop/pages/goods/detail?sku_id=5')

  await uni.navigateBack()
  await scan({ result: 'https://elsewhere.test/' })
  await wait()
  expect(page.unrecognized.value).toBe(true)
})

it('tells of a missing permission, and scans by itself once the member is back with it', async () => {
  android.setting = 'denied'
  phone.storage.set('permission_asked_cameraAuthorized', true)
  phone.answers.showModal = { confirm: true }
  const { page, fire } = await open()
  expect(phone.asked('showModal')).toMatchObject([{ title: '相机权限未开启', content: DENIED }])
  expect([page.cameraDenied.value, page.hasScanned.value, scans()]).toEqual([true, false, 0])

  android.setting = 'authorized'
  fire('onHide')
  fire('onShow')
  await wait()
  expect([page.cameraDenied.value, scans()]).toEqual([false, 1])
})

it('takes the scanner\'s word that the camera is closed to it', async () => {
  const { page, scan } = await open()
  await scan(new Error('auth denied'))
  expect([page.cameraDenied.value, phone.asked('showModal').length]).toEqual([true, 1])
})

it('scans again on a phone that never tells that its scanner was closed', async () => {
  Object.assign(uni, { scanCode: vi.fn() })
  const scanner = vi.mocked(uni.scanCode)
  const { page, fire } = await open()
  void page.startScan(true)
  await wait()
  expect(scanner).toHaveBeenCalledTimes(1)
  fire('onShow')
  void page.startScan(true)
  await wait()
  expect(scanner).toHaveBeenCalledTimes(2)
  Reflect.deleteProperty(uni, 'scanCode')
})

it('opens for the next code when the page of the last one sends the member back, and not once the member has left', async () => {
  const { page, fire } = await open()
  await uni.navigateTo({ url: '/app/pages/verify/verify?code=1' })
  scanNext()
  expect(phone.pages).toHaveLength(2)
  fire('onShow')
  await wait()
  expect(scans()).toBe(2)

  void page.startScan()
  await uni.navigateBack()
  await wait()
  expect(scans()).toBe(2)
})
