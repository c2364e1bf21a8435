/*
 * Exercises the custom form in two settings: as a block in a SKU sheet or checkout, whose answers
 * go along with an order, and as a page of its own that sends them itself. The tests open one of
 * them, type into its fields, fire page events, and look at values, toasts and storage. Entries on
 * the phone are kept by storage name, form and member, and the storage tests vary these one by
 * one. A form is read asynchronously, so it has to be ready before anything is typed.
 */
import { inject, nextTick, reactive } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getDiyForm } from '@/api/site'
import { createForm, type Form, formKey } from '@/diy/form/form'
import { type FormBlockProps, useFormBlock } from '@/diy/form/formBlock'
import { useDiyForm } from '@/diy/form/useDiyForm'
import { useUploads } from '@/hooks/useUploads'
import { useMemberStore } from '@/stores/member'
import { markPicked } from '@/utils/picked'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const NAME = 'diyFormStorageByGoodsDetail_2001'

/** The engraving form of a goods, as a SKU sheet or a checkout holds it. */
function openBlock(given: FormBlockProps = {}, control?: () => void) {
  // The props are reactive so that a test can turn an open block to another SKU or form by
  // assigning to them.
  const props = reactive<FormBlockProps>({ form_id: 3, relate_id: 2001, storage_name: NAME, ...given })
  const { page: block, fire, close } = openPage(() => useFormBlock(props), undefined, control)
  return {
    block,
    props,
    fire,
    close,
    // A failed read counts as ready too, since only 'loading' is waited out. The test of a failure
    // relies on this.
    ready: () => vi.waitFor(() => expect(block.state.value).not.toBe('loading')),
    // Typing and reading back both use the first field, which exists only after ready().
    type: (text: string) => block.form.type(block.form.fields.value[0]!, text),
    typed: () => block.form.values[block.form.fields.value[0]!.id],
  }
}

async function opened(given?: FormBlockProps) {
  const sheet = openBlock(given)
  await sheet.ready()
  return sheet
}

it('a choice that is no longer offered is nobody\'s answer, though it stood there to begin with', () => {
  const { page: form } = openPage(createForm)
  const choice = (id: string, componentName: string, value: unknown) => ({ id, componentName, options: ['猫', '狗'], field: { name: id, value } })
  form.ask([choice('gone', 'FormRadio', '兔子'), choice('kept', 'FormRadio', '狗'), choice('some', 'FormCheckbox', ['兔子', '猫']), { id: 'text', componentName: 'FormInput', field: { value: '豆豆' } }])
  // Values are compared as JSON text. A single choice that isn't offered becomes empty, while a
  // list loses only the missing option: of 兔子 and 猫, 猫 remains.
  expect(form.rows().map(({ field_value }) => field_value)).toEqual(['', '"狗"', '["猫"]', '"豆豆"'])
})

/**
 * Lets pending promise callbacks run, so that a test can show that something has not happened yet.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))
const logIn = async (member: number) => { await useMemberStore().setToken(`member-${member}-test`) }

describe('a form within an order', () => {
  // Form 5 has ended, as its own page tells further down. Within an order such a form must not
  // hold up the purchase: it passes without a toast and adds no data.
  it.each([[undefined], [0], ['0'], [5], [6]])('form %j is asked of nobody', async (form_id) => {
    const { block } = await opened({ form_id })
    expect(await block.verify()).toBe(true)
    expect(block.getData()).toEqual({})
    expect(phone.toasts()).toEqual([])
  })

  it('says no while it loads and after a failure, says why, and reads again', async () => {
    shop.trouble({ path: 'diy/form', code: 0, times: 1 })
    const { block, ready } = openBlock()
    // Asked before ready() on purpose, while the form is still loading.
    expect(await block.verify()).toBe(false)
    await ready()
    // Drops the earlier toasts, so that the list below holds only what the next verify says.
    phone.reset()
    // After a failure this call also starts the new reading, which is why ready() is awaited once
    // more.
    expect(await block.verify()).toBe(false)
    expect(phone.toasts()).toEqual(['表单没有加载出来，正在重试'])
    await ready()
    expect(block.state.value).toBe('ready')
  })

  it('refuses at the first wrong field and sends both ids as they were given', async () => {
    // Strings here, unlike the numbers that openBlock fills in, to show that getData doesn't
    // convert them.
    const { block, type } = await opened({ form_id: '3', relate_id: '2001' })
    expect(await block.verify()).toBe(false)
    expect(block.form.wrong.value?.text).toBe('请填写宠物名字')
    type('豆豆')
    // Typing clears the fault at once, without another verify.
    expect(block.form.wrong.value).toBeUndefined()
    expect(await block.verify()).toBe(true)
    const { formField, ...ids } = block.getData()
    expect(ids).toEqual({ form_id: '3', relate_id: '2001' })
    // The untouched phone number isn't required and goes out as a plain empty text, not as a
    // quoted one.
    expect(formField?.map(({ field_type, field_value }) => [field_type, field_value])).toEqual([['FormInput', '"豆豆"'], ['FormMobile', '']])
  })

  it('waits for files that are being sent, and goes without one only at the member\'s word', async () => {
    await logIn(1)
    // Gets replaced by the resolve function of the upload, which therefore hangs until the test
    // calls answer().
    let answer = (_path?: string) => {}
    const { block, type, ready } = openBlock({}, () => {
      const file = markPicked('bill.pdf')
      useUploads('document', () => [file], () => new Promise((resolve) => { answer = resolve }), () => {})
    })
    await ready()
    type('豆豆')
    phone.answers.showModal = { confirm: false }
    // Not awaited yet: verify has to hang on the upload, and no question may come up before that
    // has ended.
    const waiting = block.verify()
    await settle()
    expect(phone.asked('showModal')).toEqual([])
    // Ends the upload without a path, so the file is missing and verify asks the member. Declining
    // gives false, and agreeing lets the form pass without it.
    answer()
    expect(await waiting).toBe(false)
    phone.answers.showModal = { confirm: true }
    expect(await block.verify()).toBe(true)
  })
})

describe('entries on the phone', () => {
  beforeEach(() => logIn(1))

  // The two numbers are the member who types and the member who looks afterwards, with 0 for a
  // guest.
  it.each([
    ['the same member finds them', 1, 1, '豆豆'],
    ['another member does not', 1, 2, undefined],
    ['a guest after the logout does not', 1, 0, undefined],
    ['who logs in next takes over a guest\'s', 0, 2, '豆豆'],
  ])('%s', async (_case, writer, reader, found) => {
    const enter = async (member: number) => (member ? logIn(member) : useMemberStore().logout())
    await enter(writer)
    const sheet = await opened()
    sheet.type('豆豆')
    // Closed before the login changes, so only the phone's storage can carry the text over.
    sheet.close()
    await enter(reader)
    expect((await opened()).typed()).toBe(found)
  })

  it('are nowhere on the phone once the member has logged out', async () => {
    const { type, typed } = await opened()
    type('11010519491231002X')
    const kept = () => JSON.stringify([...phone.storage])
    expect(kept()).toContain('11010519491231002X')
    // With true the logout wipes the entries from the phone. The plain logout in the next test
    // leaves them there for the member's return.
    useMemberStore().logout(true)
    await nextTick()
    expect(typed()).toBeUndefined()
    expect(kept()).not.toContain('11010519491231002X')
  })

  it('leave the screen with the member who typed them', async () => {
    const { type, typed } = await opened()
    type('豆豆')
    useMemberStore().logout()
    await nextTick()
    expect(typed()).toBeUndefined()
    await logIn(1)
    await vi.waitFor(() => expect(typed()).toBe('豆豆'))
  })

  it('go along to another SKU', async () => {
    const { props, type, typed } = await opened()
    type('豆豆')
    props.storage_name = 'diyFormStorageByGoodsDetail_2002'
    await nextTick()
    expect(typed()).toBe('豆豆')
    // A second sheet finds the text as well, so it was also stored under the new name and not just
    // left on the screen.
    expect((await opened({ storage_name: 'diyFormStorageByGoodsDetail_2002' })).typed()).toBe('豆豆')
  })

  it('of each SKU in the cart outlast a look at the others', async () => {
    const choose = async (sheet: Awaited<ReturnType<typeof opened>>, sku: number) => {
      sheet.props.storage_name = `diyFormStorageByGoodsDetail_${sku}`
      await nextTick()
      return sheet.typed()
    }
    for (const [sku, text] of [[2001, '豆豆'], [2002, '年糕']] as const) {
      const sheet = await opened({ storage_name: `diyFormStorageByGoodsDetail_${sku}` })
      sheet.type(text)
      // Both SKUs get their own verified entries first, which is what makes the switch below show
      // 年糕 instead of carrying 豆豆 along.
      expect(await sheet.block.verify()).toBe(true)
    }
    const sheet = await opened()
    expect(await choose(sheet, 2002)).toBe('年糕')
    sheet.type('布丁')
    // Freshly typed text follows the sheet to the other SKU, but what was kept for 2001 stays as
    // it was: a newly opened sheet still finds 豆豆.
    expect(await choose(sheet, 2001)).toBe('布丁')
    expect((await opened()).typed()).toBe('豆豆')
  })

  it('stand in the sheet as the checkout above it left them', async () => {
    const sheet = await opened()
    sheet.type('豆豆')
    await sheet.block.verify()
    const checkout = await opened()
    checkout.type('豆包')
    // The sheet and the checkout share one storage name. Being shown again makes the sheet take
    // over what is stored by now.
    sheet.fire('onShow')
    expect(sheet.typed()).toBe('豆包')

    checkout.block.clearStorage()
    // The sheet has to notice that the entries were cleared. Otherwise the change of SKU on the
    // next line would write its old text back under the new name.
    sheet.fire('onShow')
    sheet.props.storage_name = 'diyFormStorageByGoodsDetail_2002'
    await nextTick()
    expect([...phone.storage.keys()].filter(key => key.startsWith('diyForm'))).toEqual([])
  })

  it('are kept before the member has been read', async () => {
    // Leaves a login whose member data isn't there yet. Entries typed in this state must still be
    // found by the next sheet.
    useMemberStore().info = null
    const sheet = await opened()
    sheet.type('豆豆')
    sheet.close()
    expect((await opened()).typed()).toBe('豆豆')
  })

  it('stay behind when the sheet turns to a goods with another form', async () => {
    const other = { form_id: 2, storage_name: 'diyFormStorageByGoodsDetail_2501' }
    const service = await opened(other)
    service.type('年糕')
    service.close()
    const { props, ready, type, typed } = await opened()
    type('豆豆')
    Object.assign(props, other)
    // Without this tick the state would still be 'ready' from the old form, and ready() would
    // return before the new one is loaded.
    await nextTick()
    await ready()
    expect(typed()).toBe('年糕')
  })

  it('of two members, and of two forms under one name, stand side by side', async () => {
    // Each place is a member, a form and a text. The storage name is the same for all, so only
    // member and form can keep them apart.
    const places = [[1, 3, '豆豆'], [2, 3, '年糕'], [1, 2, '布丁']] as const
    const open = async ([member, form_id]: typeof places[number]) => {
      await logIn(member)
      return opened({ form_id, storage_name: 'diyFormStorageByOrderPayment' })
    }
    for (const place of places) {
      const sheet = await open(place)
      // Every place has to start empty, although the earlier ones have been filled by then.
      expect(sheet.typed()).toBeUndefined()
      sheet.type(place[2])
      sheet.close()
    }
    for (const place of places) expect((await open(place)).typed()).toBe(place[2])
  })

  it('of a login whose member was never known are nobody else\'s, on the screen or the phone', async () => {
    // The login succeeds but the member is never read, so the entries can't be tied to anyone.
    // Neither the guest after the logout nor member 1 may find them.
    shop.trouble({ path: 'member/member', noAnswer: true })
    await logIn(2)
    const { type, typed } = await opened()
    type('豆豆')
    useMemberStore().logout()
    await nextTick()
    expect([typed(), (await opened()).typed()]).toEqual([undefined, undefined])
    shop.trouble()
    await logIn(1)
    expect((await opened()).typed()).toBeUndefined()
  })

  it('go with the order that they were for, but not what was typed for the next one', async () => {
    const checkout = await opened()
    checkout.type('豆豆')
    const sheet = await opened()
    sheet.type('年糕')
    // The sheet has typed over the shared entries since. Clearing from the checkout removes only
    // what the checkout itself had, so 年糕 survives until the sheet clears it.
    checkout.block.clearStorage()
    expect((await opened()).typed()).toBe('年糕')
    sheet.block.clearStorage()
    expect((await opened()).typed()).toBeUndefined()
  })

  it('once cleared, come back only when somebody types or the form passes', async () => {
    const { block, props, type } = await opened()
    type('豆豆')
    block.clearStorage()
    props.storage_name = 'diyFormStorageByGoodsDetail_2002'
    await nextTick()
    const kept = () => [...phone.storage.keys()].filter(key => key.startsWith('diyForm'))
    expect(kept()).toEqual([])
    // The text still stands on the screen, so the form passes, and passing stores it again. The
    // key consists of storage name, form and member.
    expect(await block.verify()).toBe(true)
    expect(kept()).toEqual(['diyFormStorageByGoodsDetail_2002:3:1'])
  })
})

describe('a form\'s own page', () => {
  const send = vi.fn(async () => ({ code: 1, msg: '', data: null }))
  const sent = vi.fn()

  const answers = [['1', '年糕'], ['2', '已接种'], ['3', '2025-06-21']].map(([place, text]) => ({ field_key: `field_2_${place}`, field_value: `"${text}"` }))

  // The stored answers come from a function, so that a test can swap them between two readings, as
  // another phone would.
  function openForm(form_id = '2', stored = () => answers.slice(0, 1)) {
    let form!: Form
    // The page doesn't hand out its form, so a control below it injects the form, just as a real
    // field would.
    const opened = openPage(() => useDiyForm({ storageName: () => 'page', stored: async () => stored(), send, sent }), undefined, () => { form = inject(formKey)!.form })
    opened.fire('onLoad', { form_id })
    opened.fire('onShow')
    return {
      ...opened,
      // Four is the number of fields in form 2, so this wait doesn't suit other forms.
      ready: () => vi.waitFor(() => expect([opened.page.getLoading(), form.fields.value.length]).toEqual([false, 4])),
      type: (place: number, text: string) => form.type(form.fields.value[place - 1]!, text),
      // An empty value is passed on as it is, since JSON.parse would throw on it.
      texts: () => form.rows().map(({ field_value }) => field_value && JSON.parse(field_value)),
    }
  }

  // The mocks are shared by all tests of this group. Clearing resets their calls but keeps the
  // answer of send.
  beforeEach(() => [send, sent].forEach(mock => mock.mockClear()))

  it('shows again with what another phone and the shop have changed, but for what was typed', async () => {
    let stored = answers
    const { page, fire, ready, type, texts } = openForm('2', () => stored)
    await ready()
    type(1, '布丁')
    const { data: design } = await getDiyForm('2')
    // Puts a default value into the design of the fourth field by inserting it right after the
    // field's name.
    shop.trouble({ path: 'diy/form', data: { ...design, title: '新表单', value: String(design?.value).replace('"护理须知"', '"护理须知","value":"怕吹风机"') } })
    stored = [['1', '豆豆'], ['2', '未接种'], ['3', '2025-06-22']].map(([place, text]) => ({ field_key: `field_2_${place}`, field_value: `"${text}"` }))
    fire('onShow')
    await vi.waitFor(() => expect(page.data.title).toBe('新表单'))
    // Each source shows once: the first text was typed here, the next two come from the other
    // phone, and the last is the shop's new default.
    expect(texts()).toEqual(['布丁', '未接种', '2025-06-22', '怕吹风机'])
  })

  it('opens for a guest when the login has ended', async () => {
    useMemberStore().setToken('member-1-test')
    // Only the first reading is refused. The page has to read again without the login and must not
    // end up as failed.
    shop.trouble({ path: 'diy/form', code: 401, times: 1 })
    const { page } = openForm()
    await vi.waitFor(() => expect([page.read.failed, page.requestData.status]).toEqual([false, 1]))
  })

  it('tells why it can\'t be filled in', async () => {
    const { page } = openForm('5')
    await vi.waitFor(() => expect(page.getLoading()).toBe(false))
    expect(page.requestData).toMatchObject({ status: 0, error: [{ title: '活动已结束' }, {}] })
    expect(page.data.value).toEqual([])
  })

  it('leads a guest to the login before it sends, and keeps what was filled in', async () => {
    const { page, ready, type } = openForm()
    await ready()
    // Required answers are still missing, so this attempt must end before the login. The single
    // navigateTo counted below belongs to the second attempt.
    await page.submit()
    expect(send).not.toHaveBeenCalled()
    type(2, '已接种')
    type(3, '2025-06-21')
    await page.submit()
    await vi.waitFor(() => expect(phone.asked('navigateTo')).toHaveLength(1))
    expect(send).not.toHaveBeenCalled()
    // The part after the colon is the member, which is empty for a guest.
    expect(phone.storage.has('page:')).toBe(true)
    await logIn(1)
    await ready()
    await page.submit()
    // The empty object matches whatever the fourth row holds, as its answer doesn't matter here.
    expect(send.mock.lastCall).toMatchObject([{ form_id: '2', formField: [...answers, {}] }, { form_id: '2' }])
    expect([...phone.storage.keys()].filter(key => key.startsWith('page'))).toEqual([])
    // A form that has been sent isn't sent twice: both counts stay at 1.
    await page.submit()
    expect([send, sent].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
  })

  it('is read again before it is sent: nothing of another phone is taken back, and what is missing since is asked for', async () => {
    await logIn(1)
    let stored = answers
    const { page, ready, type, texts } = openForm('2', () => stored)
    await ready()
    type(1, '布丁')
    stored = [{ field_key: 'field_2_3', field_value: '"2025-06-22"' }]
    await page.submit()
    // The new reading took away the second answer, which is required, so nothing was sent. The
    // typed 布丁 outlives the reading.
    expect([send.mock.calls, texts()]).toEqual([[], ['布丁', '', '2025-06-22', '']])
    type(2, '未接种')
    await page.submit()
    expect(send).toHaveBeenCalledTimes(1)
  })

  it('leads to the login when that ends while the form is sent, and goes on with what was filled in', async () => {
    await logIn(1)
    const { page, ready, type, close } = openForm('2', () => answers)
    await ready()
    type(2, '未接种')
    // Ends the login in the middle of sending, for this one call. Later calls succeed again.
    send.mockImplementationOnce(async () => {
      useMemberStore().logout()
      throw { code: 401 }
    })
    await page.submit()
    await vi.waitFor(() => expect(phone.asked('navigateTo')).toHaveLength(1))
    close()

    // The server doesn't know the old login any more.
    await useMemberStore().setToken('member-1-again')
    const again = openForm('2', () => [{ field_key: 'field_2_1', field_value: '"豆豆"' }, ...answers.slice(1)])
    await again.ready()
    // Only the second field was typed, so it wins over the server's 已接种, while the untouched first
    // field takes the server's new 豆豆.
    expect(again.texts()).toEqual(['豆豆', '未接种', '2025-06-21', ''])
  })
})
