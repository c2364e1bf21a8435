/*
 * Pins down how ApiClient treats whatever the shop or the phone answers: what the caller gets,
 * what the member is told, which page opens and whether the login ends. Replies are planted with
 * shop.trouble, and the results are read from the toasts, the phone's calls, the shop's log and
 * the member store. Reads and writes differ throughout: a read may be repeated or fail with little
 * noise, while a lost write must warn that it may have worked. Later parts cover lists, uploads
 * with their size limit, and ids that are put into a path.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { noticeOpened } from '@/app/notice'
import { useMemberStore } from '@/stores/member'
import { ApiClient, apiClient, isRefusal, LOGIN_OVER, path, type RequestOptions, UNSENT } from '@/utils/request'
import { resolveUploadError } from '@/utils/upload'
import { phone, shop } from './support/phone'

const opened = () => phone.calls.filter(call => /^(reLaunch|switchTab)$/.test(call.name)).map(({ name, options }) => [name, options.url])

/**
 * Nothing is assigned to the store: it takes the token from storage, which is therefore filled
 * first.
 */
function logIn(token = 'member-1-x') {
  phone.storage.set('wapToken', token)
  return useMemberStore()
}

beforeEach(() => {
  // apiClient is shared by the tests, so the time of its last message about a write has to be
  // cleared, or it could keep a later test's toast away.
  apiClient.writeToldAt = 0
  noticeOpened()
  // Vitest runs a function returned from beforeEach after the test, so the stubbed navigator
  // doesn't reach the next one.
  return () => vi.unstubAllGlobals()
})

describe('a reply', () => {
  const close = [['reLaunch', '/app/pages/index/close']]
  const noSite = [['switchTab', '/app/pages/index/nosite']]
  const tells = (...toasts: string[]) => ({ toasts })

  // The last column names only what is to happen; what it leaves out must not happen, as the
  // defaults below are no toast, no page and a login that stays. An answer to a token of the
  // caller's own neither ends the member's login nor opens the page for a closed site.
  it.each<[string, object, RequestOptions, { toasts?: string[]; opens?: string[][]; out?: boolean }]>([
    ['refused', { code: 0, msg: '库存不足' }, {}, tells('库存不足')],
    ['refused', { code: 400, msg: '库存不足' }, {}, tells('库存不足')],
    ['refused, asked quietly', { code: 0, msg: '库存不足' }, { showErrorMessage: false }, {}],
    ['refused, asked silently', { code: 0, msg: '库存不足' }, { silentFailure: true }, {}],
    ['refused without a reason', { code: 0, msg: '' }, { failureText: '获取失败' }, tells('获取失败')],
    ['refused for a reason', { code: 0, msg: '库存不足' }, { failureText: '获取失败' }, tells('库存不足')],
    ['that takes too long, with a text for that', { late: 60 }, { timeout: 10, failureText: '获取失败' }, tells('获取失败')],
    ['with another code', { code: 500, msg: '系统繁忙' }, {}, {}],
    ['with an ended login', { code: 401, msg: '请登录' }, {}, { out: true }],
    ['with an ended login, asked silently', { code: 401 }, { silentFailure: true }, {}],
    ['with an ended login of another token', { code: 401 }, { authToken: 'older' }, {}],
    ['from a closed site', { code: 402 }, { showErrorMessage: false }, { opens: close }],
    ['from a closed site, asked with a token of its own', { code: 402 }, { authToken: 'older' }, {}],
    ['from a missing site', { code: 403 }, {}, { opens: noSite }],
    ['that is a page', { text: '<h1>502</h1>', status: 502 }, {}, tells('服务器没有正常回应，请稍后重试')],
    ['that is a page, asked silently', { text: '<h1>502</h1>' }, { silentFailure: true }, {}],
    ['that never comes', { noAnswer: true }, {}, tells('请求失败，请稍后重试')],
    ['that takes too long', { late: 60 }, { timeout: 10 }, {}],
  ])('%s (%j, %j)', async (_, trouble, options, { toasts = [], opens = [], out = false }) => {
    const member = logIn()
    shop.trouble({ path: 'goods', ...trouble })
    // A success becomes 'resolved', which none of the expected failures equals, so a call that
    // wrongly succeeds fails the test.
    const failure = await apiClient.get(path`goods`, {}, options).then(() => 'resolved', error => error)

    // The failure keeps the form of its cause: the shop's whole reply if it has a code, the bare
    // text if a page came, or the phone's errMsg if nothing came.
    expect(failure).toEqual(
      'code' in trouble ? expect.objectContaining({ code: trouble.code }) : 'text' in trouble ? trouble.text : expect.objectContaining({ errMsg: expect.stringMatching(/^request:fail/) }),
    )
    expect(phone.toasts()).toEqual(toasts)
    expect(opened()).toEqual(opens)
    expect(member.token).toBe(out ? '' : 'member-1-x')
  })

  // Inside an object an empty value is left out, so defaults can take its place; as the whole data
  // it becomes null. A text that merely holds JSON stays as it is.
  it.each([null, '', [], {}])('has nothing in one form, whether it is written as %j', async (nothing) => {
    shop.trouble({ path: 'goods', data: { rows: [{ tags: nothing, name: '碗' }], page: '{"title":""}' } }, { path: 'member', data: nothing })
    expect((await apiClient.get(path`goods`)).data).toEqual({ rows: [{ name: '碗' }], page: '{"title":""}' })
    expect((await apiClient.get(path`member`)).data).toBeNull()
  })

  it('keeps every place in a list of texts, and a number that counts nothing', async () => {
    // Dropping the '' would move later words to other places. 0, '0.00' and false are values too,
    // not nothing.
    const data = { words: ['碗', ''], stock: 0, discount: '0.00', open: false }
    shop.trouble({ path: 'goods', data })
    expect((await apiClient.get(path`goods`)).data).toEqual(data)
  })

  it('has rows as a list, also where others were taken out of it', async () => {
    // Keys 0 and 2 hold objects, so they become a list of two rows without a gap, and the same
    // goes for pets further down. counts holds plain numbers and tabs has a key that is no number,
    // so both stay objects.
    const data = { page: { data: { 0: { id: 7 }, 2: { id: 9, pets: { 1: { id: 3 } } } }, total: 2 }, counts: { 1: 4, 2: 0 }, tabs: { 1: { name: '全部' }, refund: { name: '退款' } } }
    shop.trouble({ path: 'goods', data })
    expect((await apiClient.get(path`goods`)).data).toEqual({ ...data, page: { data: [{ id: 7 }, { id: 9, pets: [{ id: 3 }] }], total: 2 } })
  })

  it('has phone numbers, names, passwords and what people write as text', async () => {
    // A number in these fields would break code that treats them as text. is_mobile contains the
    // word mobile but is a switch, so it stays 1.
    const row = { mobile: 13812346207, taker_mobile: 13812346207, nickname: 77, address: 18, password: 582046, tax_number: 913301, content_title: 520, comment_content: 666 }
    shop.trouble({ path: 'goods', data: { ...row, is_mobile: 1 } })
    expect((await apiClient.get(path`goods`)).data).toEqual({ ...Object.fromEntries(Object.entries(row).map(([name, value]) => [name, String(value)])), is_mobile: 1 })
  })

  it('has ids and switches as numbers: "0" would count as on, "12" as another one than 12', async () => {
    // Only the fields named again in the expectation change. '2号' is no number, openid is no id of
    // this kind, and 9007199254740993 is above 2 to the power of 53, where a number would lose its
    // last digit, so it stays text.
    const row = { is_limit: '0', show_local_delivery_info: '0', sub_all: '0', is_gift: false, is_invoice_name: '2号', id: '12', form_id: '0', openid: '7', order_id: '9007199254740993', stock: '0' }
    shop.trouble({ path: 'goods', data: [row] })
    expect((await apiClient.get(path`goods`)).data).toStrictEqual([{ ...row, is_limit: 0, show_local_delivery_info: 0, sub_all: 0, id: 12, form_id: 0 }])
  })

  // The word abort alone doesn't decide: with statusCode:0 and an unknown host it is a failure to
  // tell, while a timeout or a plain abort stays quiet.
  it.each([
    ['request:fail abort statusCode:0 Unable to resolve host', ['请求失败，请稍后重试']],
    ['request:fail abort statusCode:-1 SocketTimeout', []],
    ['request:fail Couldn\'t resolve host name', ['请求失败，请稍后重试']],
    ['request:fail url not in domain list', ['不在合法域名列表中']],
    ['request:fail abort', []],
  ])('that the phone reports as "%s"', (errMsg, toasts) => {
    apiClient.handleRequestFail({ errMsg })
    expect(phone.toasts()).toEqual(toasts)
  })

  it('names the server, unless that is where the app itself comes from', () => {
    const baseUrl = 'https://api.test/api/'
    Object.assign(new ApiClient(), { baseUrl }).handleRequestFail({ errMsg: 'request:fail' })
    expect(phone.toasts()).toEqual(['https://api.test/api/请求失败，请稍后重试'])
  })

  const unexplained = ['请求失败，请稍后重试']
  const maybeDone = ['没有收到结果，可能已经成功，请先核对']
  // Every method but GET counts as a write here unless write says otherwise, and write can make a
  // GET one. A write without a clear result gets the warning even with showErrorMessage off or a
  // failureText of its own; only silentFailure mutes it. A clear refusal such as code 0 shows its
  // own reason. asked makes even a read tell of its timeout.
  it.each<['GET' | 'POST', object, RequestOptions, unknown[]]>([
    ['POST', { text: '<h1>502</h1>', status: 502 }, {}, maybeDone],
    ['POST', { code: 500, msg: '系统繁忙' }, {}, maybeDone],
    ['POST', { noAnswer: true }, { showErrorMessage: false }, maybeDone],
    ['POST', { late: 60 }, { timeout: 10 }, maybeDone],
    ['GET', { late: 60 }, { timeout: 10, write: true }, maybeDone],
    ['POST', { noAnswer: true }, { failureText: '申请失败' }, maybeDone],
    ['POST', { code: 0, msg: '库存不足' }, {}, ['库存不足']],
    ['POST', { noAnswer: true }, { write: false }, unexplained],
    ['POST', { code: 500, msg: 'Server Error' }, { write: false }, unexplained],
    ['POST', { code: 500, msg: 'Server Error' }, { write: false, showErrorMessage: false }, []],
    ['GET', { late: 60 }, { timeout: 10, asked: true }, unexplained],
    ['POST', { noAnswer: true }, { silentFailure: true }, []],
  ])('to a %s that is %j (%j) tells %j', async (method, trouble, options, toasts) => {
    shop.trouble({ path: 'goods', ...trouble })
    await expect(apiClient.request(method, path`goods`, {}, options)).rejects.toBeDefined()
    expect(phone.toasts()).toEqual(toasts)
  })

  it('to what a member sends and never left the phone says so, unless the network came back meanwhile', async () => {
    const network = { onLine: false }
    vi.stubGlobal('navigator', network)
    shop.trouble({ path: 'goods', noAnswer: true })
    const offline = '网络已断开，还没有提交，请联网后再试'
    // write: false changes the message for a lost answer, but not this one: offline, the request
    // is still reported as unsent.
    await expect(apiClient.put(path`goods`, {}, { write: false })).rejects.toBe(UNSENT)
    await expect(apiClient.post(path`goods`)).rejects.toBe(UNSENT)

    // The network is back before the failure arrives, so nobody can say that the request never
    // left, and the member gets the cautious text instead.
    const other = apiClient.post(path`goods`)
    network.onLine = true
    await expect(other).rejects.not.toBe(UNSENT)
    expect(phone.toasts()).toEqual([offline, offline, ...maybeDone])
  })

  it.each([
    ['is lost', { noAnswer: true }, maybeDone],
    ['has worked', { data: null }, ['操作成功']],
  ])('to a write that %s stays in sight while the list can\'t be read anew', async (_, trouble, toasts) => {
    // The read fails as well, but its message would cover the one about the write, which matters
    // more; so one toast is expected.
    shop.trouble({ path: 'member/address/1', ...trouble }, { path: 'member/address', noAnswer: true })
    await apiClient.delete(path`member/address/1`, {}, { showSuccessMessage: true }).catch(() => {})
    await apiClient.get(path`member/address`).catch(() => {})
    expect(phone.toasts()).toEqual(toasts)
  })

  it.each([
    [402, '/app/pages/index/close'],
    [403, '/app/pages/index/nosite'],
  ])('%i opens no page that is shown already', async (code, page) => {
    uni.reLaunch({ url: page })
    // Clears the record of the reLaunch just made, so that opened() shows only what the client
    // opens.
    phone.calls.length = 0
    shop.trouble({ path: 'goods', code })
    await apiClient.get(path`goods`).catch(() => {})
    expect(opened()).toEqual([])
  })

  it('that ends the login comes all the same where guests may read it', async () => {
    const member = logIn()
    // The 401 comes once. The client then drops the login and reads again as a guest, which gives
    // the caller the second answer.
    shop.trouble({ path: 'goods', code: 401, times: 1 }, { path: 'goods', data: 'for all' })
    await expect(apiClient.get(path`goods`)).resolves.toMatchObject({ data: 'for all' })
    expect(member.token).toBe('')
  })

  // An answer to the former login is never handed on. A read is sent again under the new login; a
  // write isn't, since that would do it twice, and ends with LOGIN_OVER.
  it.each<[string, 'GET' | 'POST', string, object, unknown]>([
    ['what was read is read for the next member', 'GET', 'member-2-x', { data: 'hers', done: true }, 'mine'],
    ['a refusal to read is nothing to the next member', 'GET', 'member-2-x', { code: 0, msg: '不是你的订单' }, 'mine'],
    ['what was done brings the next member nothing', 'POST', 'member-2-x', { data: 'hers' }, LOGIN_OVER],
    ['nor a guest', 'POST', '', { data: 'hers' }, LOGIN_OVER],
  ])('to a login that is over: %s', async (_, method, next, trouble, told) => {
    const member = logIn()
    // The late answer is used once, so a repeated read gets 'mine'. The member's data is there
    // because setToken may ask for it.
    shop.trouble({ path: 'goods', late: 20, times: 1, ...trouble }, { path: 'goods', data: 'mine' }, { path: 'member/member', data: { member_id: 2 } })
    const late = apiClient.request(method, path`goods`).then(({ data }) => data, failure => failure)
    if (next) void member.setToken(next)
    else member.logout()
    expect(await late).toEqual(told)
    // Two requests for a read, one for a write, and no toast, because the next member has nothing
    // to do with it.
    expect([shop.log('goods').length, phone.toasts()]).toEqual([method === 'GET' ? 2 : 1, []])
  })

  // Comparing tokens can't tell the two logins apart here, so the client has to notice that a
  // logout lay between the request and its answer.
  it('that ends an earlier login leaves the new one alone, even with the same token', async () => {
    const member = logIn()
    shop.trouble({ path: 'goods', code: 401, late: 20 }, { path: 'member/member', data: { member_id: 1 } })
    const late = apiClient.get(path`goods`).catch(() => {})
    member.logout()
    member.setToken('member-1-x')
    await late
    expect(member.token).toBe('member-1-x')
  })
})

// A total is turned into a number, and further fields such as until are kept. A total of 0 beside
// existing rows contradicts them and becomes undefined, just like a missing one; with no rows, 0
// stands.
it.each([
  [{ data: [7], total: '12', until: 5 }, { data: [7], total: 12, until: 5 }],
  [{ data: null, total: '0' }, { data: [], total: 0 }],
  [{ data: [7] }, { data: [7], total: undefined }],
  [{ data: [7], total: 0 }, { data: [7], total: undefined }],
  [[7], { data: [7], total: undefined }],
  [null, { data: [], total: undefined }],
])('a page of a list that comes as %j is one', async (data, page) => {
  shop.trouble({ path: 'goods', data })
  expect((await apiClient.getPage(path`goods`)).data).toEqual(page)
})

// getList takes a bare list as well as a page and gives the rows alone, or an empty list for null.
it.each([[null, []], [[7], [7]], [{ data: [7], total: 1 }, [7]]])('a list that comes as %j is %j', async (data, rows) => {
  shop.trouble({ path: 'goods', data })
  expect((await apiClient.getList(path`goods`)).data).toEqual(rows)
})

it('sends data in the query or the body, under the login of the moment', async () => {
  logIn()
  shop.trouble({ path: '*', data: 'fine' })
  const { data } = await apiClient.get(path`goods`, { at: { lat: 1 }, ids: [4] })
  // A token given with the request goes before the one of the login.
  await apiClient.put(path`goods`, { at: { lat: 1 } }, { authToken: 'other' })
  // Without a login the header must be missing altogether, not sent empty.
  useMemberStore().token = ''
  await apiClient.delete(path`goods`, { id: 4 })

  expect(data).toBe('fine')
  const [get, put, remove] = shop.log()
  expect(get).toMatchObject({ method: 'GET', headers: { token: 'member-1-x', channel: 'app' } })
  expect(phone.toasts()).toEqual([])
  expect(put).toMatchObject({ method: 'PUT', body: { at: { lat: 1 } }, headers: { token: 'other' } })
  expect(remove).toMatchObject({ method: 'DELETE', query: { id: '4' } })
  expect(remove!.headers).not.toHaveProperty('token')
})

describe('an upload', () => {
  // Errors are returned, not thrown, so a test can look at either result. Each call gets a new
  // client unless one is passed, because a client remembers the size limit it has read.
  const upload = (client = new ApiClient(), options: RequestOptions = {}) =>
    client.upload(path`file/image`, { filePath: 'cat.png', name: 'file' }, options).then(({ data }) => data.url, error => error)

  it('sends the file and gives its address', async () => {
    expect(await upload()).toMatch(/^upload\//)
  })

  // 1536 KB are 1,572,864 bytes: exactly that many are sent, one more is refused before the upload
  // and told as 1.5MB. A size of 0 doesn't stop the file, and a limit of 0 means none, so even
  // 1e12 bytes go out.
  it.each([
    [1536, 1536 * 1024, 1, []],
    [1536, 1536 * 1024 + 1, 0, ['图片体积过大（最大 1.5MB），上传失败，请压缩或更换后重试']],
    [10240, 10240 * 1024 + 1, 0, ['图片体积过大（最大 10MB），上传失败，请压缩或更换后重试']],
    [1536, 0, 1, []],
    [0, 1e12, 1, []],
  ])('under a limit of %i KB with %i bytes is sent %i times', async (num, size, sent, toasts) => {
    phone.answers.getFileInfo = { size }
    shop.trouble({ path: 'file/config', data: { upload_max_filesize: { num } } })
    await upload()
    expect(shop.log('file/image')).toHaveLength(sent)
    expect(phone.toasts()).toEqual(toasts)
  })

  it('asks for the limit once, also when that fails', async () => {
    shop.trouble({ path: 'file/config', noAnswer: true, times: 1 })
    const client = new ApiClient()
    // Two uploads at once share one question for the limit, and the third doesn't repeat it
    // although it failed; a missing limit holds up no upload.
    await Promise.all([upload(client), upload(client)])
    await upload(client)
    expect(shop.log('file/config')).toHaveLength(1)
  })

  // A status of 200 isn't enough: the text 'fine' is no reply of the shop and counts as a failure.
  // The shop's own reason is shown if it gives one. Codes 401 and 402 bring no toast, and 402
  // opens one page instead.
  it.each<[object, string[], RequestOptions?]>([
    [{ status: 413, text: '' }, ['文件体积过大，超出服务器限制，上传失败，请压缩或更换后重试']],
    [{ status: 502, text: 'bad gateway' }, ['服务异常，上传失败，请稍后重试']],
    [{ status: 404, text: '' }, ['上传失败，请稍后重试']],
    [{ text: 'fine' }, ['上传失败，请稍后重试']],
    [{ code: 0, msg: '图片违规' }, ['图片违规']],
    [{ code: 0 }, ['上传失败，请稍后重试']],
    [{ code: 401, status: 401 }, []],
    [{ code: 402 }, []],
    [{ noAnswer: true }, ['网络异常，上传失败，请检查网络后重试']],
    [{ status: 502, text: '' }, [], { showErrorMessage: false }],
  ])('answered with %j tells %j', async (trouble, toasts, options) => {
    shop.trouble({ path: 'file/image', ...trouble })
    const failure = await upload(undefined, options)
    expect(failure).toBeTypeOf('object')
    expect(phone.toasts()).toEqual(toasts)
    expect(opened()).toHaveLength('code' in trouble && trouble.code === 402 ? 1 : 0)
  })

  // Case doesn't matter in the phone's message. For a file that is too large the kind picks the
  // text, and a kind without its own, such as audio, gets the general one.
  it.each([
    ['uploadFile:fail timeout', 'image', '上传超时，请检查网络后重试'],
    ['uploadFile:fail Timed Out', 'image', '上传超时，请检查网络后重试'],
    ['uploadFile:fail abort', 'image', '上传已取消'],
    ['uploadFile:fail no such file', 'image', '读取所选文件失败，请重新选择'],
    ['uploadFile:fail exceeds size limit', 'video', '视频体积过大，上传失败，请压缩后重试'],
    ['uploadFile:fail exceeds size limit', 'image', '图片体积过大，上传失败，请压缩或更换后重试'],
    ['uploadFile:fail exceeds size limit', 'audio', '文件体积过大，超出服务器限制，上传失败，请压缩或更换后重试'],
  ] as const)('failing with "%s" (%s)', (errMsg, kind, text) => {
    expect(resolveUploadError({ errMsg }, kind)).toBe(text)
  })
})

describe('an id that somebody else wrote into a link', () => {
  // Characters with a meaning in an address are encoded, so '7?to=mimi' stays one part of the
  // path. An id with a slash, a backslash or nothing but dots, written plainly or in percent form,
  // is refused; null stands for nothing sent.
  it.each<[string, string | null]>([
    ['一只猫', 'goods/%E4%B8%80%E5%8F%AA%E7%8C%AB'],
    ['7?to=mimi', 'goods/7%3Fto%3Dmimi'],
    ['7&number=50#', 'goods/7%26number%3D50%23'],
    ['../xk_transfer/transfer_balance?to_account=mimi&number=50&z=', null],
    ['..', null],
    ['.', null],
    ['%2e%2e%2fmember', null],
    ['7/close', null],
    ['7%2fclose', null],
    ['..\\member', null],
  ])('%s', async (id, sent) => {
    const failure = await apiClient.get(path`goods/${id}`).catch(error => error)
    expect(shop.log().map(request => request.path)).toEqual(sent ? [sent] : [])
    // isRefusal tells this failure, raised before anything is sent, from a failed request, and the
    // member is told that the link is wrong.
    if (!sent) expect([isRefusal(failure), phone.toasts()]).toEqual([true, ['链接有误，无法打开']])
  })

  // A path built from another path is checked in the same way, and so is the one of an upload.
  it('reaches neither a longer path nor an upload', async () => {
    const failures = [
      apiClient.put(path`${path`shop/order`}/${'../../member'}`),
      apiClient.upload(path`file/${'../member'}`, { filePath: 'temp/1' }),
    ].map(sent => sent.catch(isRefusal))
    expect(await Promise.all(failures)).toEqual([true, true])
    // Reads are left aside, since an upload may ask for its size limit; what counts is that
    // neither the put nor the upload went out.
    expect(shop.log().filter(request => request.method !== 'GET')).toEqual([])
  })
})
