/*
 * Checks how usePagedRows gathers rows page by page: when it asks for the next page, when it
 * stops, which rows it shows and what survives a reload. openList() gives each request a reply
 * that the test sends when it likes, so overlaps and late answers can be played through. Other
 * tests use a load that answers by itself and marks its rows, so that a row tells when it was
 * read. The phone's viewport and the member store are shared with the hook, which reacts to both.
 */
import { nextTick, ref } from 'vue'
import { describe, expect, it, vi } from 'vitest'
import { pageOf, usePagedRows, type PagedRowsOptions, type RowsPage } from '@/hooks/usePagedRows'
import { goBack, goToPage } from '@/routing/navigation'
import { useMemberStore } from '@/stores/member'
import type { PageQuery } from '@/utils/request'
import { openPage } from './support/framework'
import { phone } from './support/phone'

const settle = () => new Promise(resolve => setTimeout(resolve))

/** A list page over a server that answers when the test says so. */
function openList(options: Partial<PagedRowsOptions<number>> = {}) {
  const asked: { page: number; answer: (page: RowsPage<number> | Error) => Promise<void> }[] = []
  const load = vi.fn(({ page }: { page: number; limit: number }) => new Promise<RowsPage<number>>((resolve, reject) => {
    asked.push({
      page,
      async answer(reply) {
        if (reply instanceof Error) reject(reply)
        else resolve(reply)
        await settle()
      },
    })
  }))
  // Options come last, so `{ id: undefined }` takes the default id away and gives rows without
  // one. `open: true` spares the tests a login.
  const { page: list, fire } = openPage(() => usePagedRows(load, { open: true, id: row => row, ...options }))
  return {
    list,
    asked,
    pages: () => asked.map(({ page }) => page),
    answer: (reply: RowsPage<number> | Error) => asked[asked.length - 1]!.answer(reply),
    reachBottom: () => fire('onReachBottom'),
  }
}

const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index)

describe('rows that come page by page', () => {
  it('brings 23 rows as 10, 20 and 23 and asks no further', async () => {
    const { list, pages, answer, reachBottom } = openList()
    expect(list.state.value).toBe('loading')
    await answer({ rows: numbers(1, 10), total: 23 })
    reachBottom()
    reachBottom()
    await answer({ rows: numbers(11, 20), total: 23 })
    expect(list.rows.value).toEqual(numbers(1, 20))
    reachBottom()
    await answer({ rows: numbers(21, 23), total: 23 })
    reachBottom()
    expect(list.rows.value).toEqual(numbers(1, 23))
    expect(pages()).toEqual([1, 2, 3])
    expect(list.list.foot).toBe('finished')
  })

  // A page is full at 10 rows here. `more` outweighs that count: 3 rows with `more: true` go on,
  // 10 with `more: false` stop. A total that is reached stops too, and an empty page stops even
  // against `more` and a total of 9, or the list could ask forever.
  it.each<[string, RowsPage<number>, boolean]>([
    ['a full page without a total', { rows: numbers(1, 10) }, true],
    ['a short page without a total', { rows: numbers(1, 9) }, false],
    ['a full page that reaches the total', { rows: numbers(1, 10), total: 10 }, false],
    ['a short page that says more', { rows: numbers(1, 3), more: true }, true],
    ['a full page that says no more', { rows: numbers(1, 10), more: false }, false],
    ['an empty page, whatever it says', { rows: [], total: 9, more: true }, false],
  ])('after %s', async (_, page, goesOn) => {
    const { pages, answer, reachBottom } = openList()
    await answer(page)
    reachBottom()
    expect(pages()).toEqual(goesOn ? [1, 2] : [1])
  })

  it('shows a row once that has moved to the next page meanwhile', async () => {
    const { list, answer, reachBottom } = openList()
    await answer({ rows: numbers(1, 10), total: 30 })
    reachBottom()
    await answer({ rows: numbers(10, 19), total: 31 })
    expect(list.rows.value).toEqual(numbers(1, 19))
  })

  it('shows every row that comes without an id, also where two say the same, and counts them once all have come', async () => {
    const { list, answer, reachBottom } = openList({ id: undefined })
    await answer({ rows: Array(10).fill(5) })
    expect(list.total.value).toBeUndefined()
    reachBottom()
    await answer({ rows: [5, 5] })
    // Without ids the ten 7s can't be matched to rows on the page, so the refresh leaves the 5s
    // and the total of 12 as they are.
    void list.refresh()
    await answer({ rows: Array(10).fill(7) })
    expect([list.rows.value, list.total.value]).toEqual([Array(12).fill(5), 12])
  })

  it.each<[string, Partial<PagedRowsOptions<number>>]>([['', {}], [', also of rows without an id', { id: undefined }]])('ends where a server that doesn\'t page sends the same again%s', async (_, options) => {
    const { list, pages, answer, reachBottom } = openList(options)
    await answer({ rows: numbers(1, 12) })
    reachBottom()
    // Nothing in this answer is new, and that has to count as the end: 12 rows are no short page,
    // so their number alone would let the list go on.
    await answer({ rows: numbers(1, 12) })
    reachBottom()
    expect([list.rows.value, list.total.value, pages()]).toEqual([numbers(1, 12), 12, [1, 2]])
  })

  it('shows a row once that stands twice on a page', async () => {
    const { list, answer } = openList()
    await answer({ rows: [1, 2, 2, 3] })
    expect(list.rows.value).toEqual([1, 2, 3])
  })

  it('asks for the page that failed once more, and knows a first page that never came', async () => {
    const { list, pages, answer, reachBottom } = openList()
    await answer(new Error('offline'))
    expect(list.state.value).toBe('failed')
    list.more()
    expect(list.state.value).toBe('loading')
    await answer({ rows: numbers(1, 10) })
    reachBottom()
    await answer(new Error('offline'))
    expect([list.state.value, list.list.foot]).toEqual(['rows', 'failed'])
    // Scrolling doesn't hammer a server in trouble.
    reachBottom()
    list.more()
    expect(pages()).toEqual([1, 1, 2, 2])
  })

  it('leaves out rows that can\'t be drawn, but none that has only no id; counts them as the server does, and fails where reading one fails', async () => {
    // An undefined id marks a row that merely has none and is kept (6), null one that can't be
    // drawn and is left out (4 and 8). Only 7 of the 10 entries show, yet page 2 is asked for,
    // since a full page is measured by what the server sent. Reading row 13 throws, and page 2
    // counts as failed.
    const id = (row: number) => {
      if (row === 13) throw new TypeError('no such SKU')
      return row === 6 ? undefined : row % 4 ? row : null
    }
    const { list, pages, answer, reachBottom } = openList({ id })
    await answer({ rows: [null as never, ...numbers(1, 9)] })
    expect(list.rows.value).toEqual([1, 2, 3, 5, 6, 7, 9])
    reachBottom()
    await answer({ rows: numbers(10, 19) })
    expect([list.list.foot, pages()]).toEqual(['failed', [1, 2]])
  })

  it('shows no row of a former filter, not even a late one', async () => {
    const status = ref(1)
    const { list, asked, pages, answer, reachBottom } = openList({ filter: status })
    await answer({ rows: numbers(1, 10) })
    reachBottom()
    status.value = 2
    await nextTick()
    expect([list.rows.value, list.state.value]).toEqual([[], 'loading'])
    // Answers page 2 of status 1 after the change. Let in, it would put 11 to 20 under status 2,
    // whose own page 1 is still awaited.
    await asked[1]!.answer({ rows: numbers(11, 20) })
    expect([list.rows.value, list.state.value]).toEqual([[], 'loading'])
    await answer({ rows: [] })
    expect(list.state.value).toBe('empty')
    expect(pages()).toEqual([1, 2, 1])
  })

  it('keeps its rows through a reload until as many have come, or there are no more', async () => {
    const { list, pages, answer, reachBottom } = openList()
    await answer({ rows: numbers(1, 10) })
    reachBottom()
    await answer({ rows: numbers(11, 20) })
    const done = vi.fn()
    void list.reload().then(done)
    await answer({ rows: numbers(0, 9) })
    // Page 1 of the reload has come, but 20 rows were on show, so the old ones stay and the
    // promise waits for page 2. A swap now would cut the list to 10.
    expect([list.rows.value, done.mock.calls]).toEqual([numbers(1, 20), []])
    await answer({ rows: numbers(10, 19) })
    expect([list.rows.value, done.mock.calls.length, list.list.foot]).toEqual([numbers(0, 19), 1, 'more'])
    void list.reload()
    await answer({ rows: [7] })
    expect([list.rows.value, pages()]).toEqual([[7], [1, 2, 1, 2, 1]])
  })

  describe('after something was done to a row far down', () => {
    const openLong = async () => {
      let said = 'open'
      let lost = 0
      const orders = numbers(1, 60).map(id => ({ id }))
      const pages: number[] = []
      const load = async ({ page, limit }: PageQuery) => {
        pages.push(page)
        if (lost-- > 0) throw new Error('offline')
        // Each answer copies the orders with the value `said` has at that moment, so 'closed' on a
        // row proves that it was read again after the first five pages.
        return pageOf(orders.map(order => ({ ...order, said })), { page, limit })
      }
      const { page: list, fire } = openPage(() => usePagedRows(load, { open: true, id: row => row.id }))
      await settle()
      for (let page = 2; page < 6; page++) {
        fire('onReachBottom')
        await settle()
      }
      pages.length = 0
      said = 'closed'
      const read = () => pages.splice(0)
      const loseNext = () => { lost = 1 }
      return { list, orders, read, loseNext, saidOf: (id: number) => list.rows.value.find(row => row.id === id)?.said }
    }

    it('reads its page alone', async () => {
      const { list, read, saidOf } = await openLong()
      // Index 34 is row 35, and with 10 to a page rows 31 to 40 are page 4. Row 5 still says
      // 'open', so page 1 was not read.
      await list.reread(list.rows.value[34]!)
      expect([read(), saidOf(35), saidOf(5), list.rows.value.length]).toEqual([[4], 'closed', 'open', 50])
    })

    it('reads its page once more when the answer is lost', async () => {
      const { list, read, loseNext, saidOf } = await openLong()
      loseNext()
      await list.reread(list.rows.value[34]!)
      expect([read(), saidOf(35)]).toEqual([[4, 4], 'closed'])
    })

    it('takes it away when it has gone, and reads the others behind that', async () => {
      const { list, orders, read, saidOf } = await openLong()
      orders.splice(34, 1)
      await list.reread(list.rows.value[34]!)
      expect([saidOf(35), saidOf(34), list.rows.value.length]).toEqual([undefined, 'closed', 49])
      await settle()
      // With 35 gone the later orders move up by one, and five pages now end at 51. Page 4 is
      // enough to find the row missing; pages 1 to 5 follow to fill the list up to 50 again.
      expect([read(), list.rows.value.map(({ id }) => id)]).toEqual([[4, 1, 2, 3, 4, 5], orders.slice(0, 50).map(({ id }) => id)])
    })

    it('on the way back from its page reads that one first', async () => {
      const { list, read, saidOf } = await openLong()
      goToPage({ url: '/addon/shop/pages/order/detail', param: { order_id: 35 } })
      goBack()
      // The 35 in `param` of the page just left tells which row to look at: its page 4 is asked
      // for along with page 1, not after 2 and 3.
      void list.reload()
      expect(read()).toEqual([1, 4])
      await vi.waitFor(() => expect(saidOf(35)).toBe('closed'))
    })
  })

  it('goes on where a reload has failed', async () => {
    const { list, answer, reachBottom } = openList()
    await answer({ rows: numbers(1, 10) })
    reachBottom()
    await answer({ rows: numbers(11, 20) })
    void list.reload()
    await answer({ rows: numbers(0, 9) })
    await answer(new Error('offline'))
    expect([list.rows.value, list.list.foot]).toEqual([numbers(1, 20), 'failed'])
    // Goes on with page 2 of the reload. The answer to page 1 has been kept, which is why row 0
    // appears without that page being asked for again.
    list.more()
    await answer({ rows: numbers(10, 19) })
    expect(list.rows.value).toEqual(numbers(0, 19))
  })

  it('asks nothing for a guest and loads after the login', async () => {
    const { list, pages, answer } = openList({ open: false })
    await settle()
    expect([list.state.value, pages()]).toEqual(['guest', []])
    useMemberStore().token = 'a-login'
    await nextTick()
    await answer({ rows: [1] })
    expect(list.rows.value).toEqual([1])
  })

  it('takes page by page from a list that comes whole', () => {
    const page = (page: number) => pageOf(numbers(1, 23), { page, limit: 10 })
    expect([1, 3, 4].map(page)).toEqual([numbers(1, 10), numbers(21, 23), []].map(rows => ({ rows, total: 23 })))
  })

  it('loads on by itself while the rows leave room on the screen', async () => {
    phone.answers.viewport = { scrollHeight: 812 }
    const { pages, answer } = openList()
    await answer({ rows: numbers(1, 10) })
    // Has to change before page 2 is answered: the hook measures after an answer, and at 812 it
    // would find room again and ask for page 3.
    phone.answers.viewport = { scrollHeight: 1200 }
    await answer({ rows: numbers(11, 20) })
    expect(pages()).toEqual([1, 2])
  })

  it('loads on for who has reached the end so soon that the phone doesn\'t tell it', async () => {
    const { pages, answer } = openList()
    await answer({ rows: numbers(1, 10) })
    expect(pages()).toEqual([1])
    // No onReachBottom is fired here; the hook has to look at the scroll position by itself some
    // time after the answer.
    phone.answers.viewport = { scrollTop: 3188 }
    await vi.waitFor(() => expect(pages()).toEqual([1, 2]))
  })

  it('keeps the rows that a reload says the same of, and takes the ones that have changed', async () => {
    let closed = 0
    const load = async ({ page }: PageQuery) => ({ rows: numbers(page * 10 - 9, page * 10).map(id => ({ id, state: id === closed ? 'closed' : 'open' })), total: 40 })
    const { page: list, fire } = openPage(() => usePagedRows(load, { open: true, id: row => row.id }))
    await settle()
    fire('onReachBottom')
    await settle()
    const former = list.rows.value
    closed = 12
    await list.reload()
    await settle()
    // Compares objects, not contents: load makes new ones each time, so the 19 unchanged rows must
    // still be the former objects, and row 12 alone a new one.
    expect(list.rows.value.filter((row, at) => row !== former[at])).toEqual([{ id: 12, state: 'closed' }])
  })

  it('takes over what page 1 says of the rows on return, and keeps paging and place', async () => {
    // `said` is the number of the call that brought the row. The first refresh is call 2, page 2
    // is call 3 and the second refresh call 4, hence ten 4s before ten 3s.
    const load = vi.fn(async ({ page }: { page: number }) => ({ rows: numbers(page * 10 - 9, page * 10).map(id => ({ id, said: load.mock.calls.length })), total: 40 }))
    const { page: list, fire } = openPage(() => usePagedRows(load, { open: true, id: row => row.id }))
    await settle()
    const said = () => list.rows.value.map(row => row.said)
    await list.refresh()
    expect(said()).toEqual(Array(10).fill(2))
    fire('onReachBottom')
    await settle()
    await list.refresh()
    expect(said()).toEqual([...Array(10).fill(4), ...Array(10).fill(3)])
    fire('onReachBottom')
    await settle()
    expect(list.rows.value.map(({ id }) => id)).toEqual(numbers(1, 30))

    // Another choice was made while the answer was on its way.
    const late = list.refresh()
    // Takes the list from 30 rows back to the first 10, and the older refresh may not bring any
    // back when it ends.
    await list.restart()
    await late
    expect(list.rows.value).toHaveLength(10)
  })
})
