/*
 * Serves a filtered list of articles, single articles as HTML, and a visit counter, from fixed
 * data. Importing it also registers the module entry that puts an article card on the index page.
 * The list reads the same counts that the visit request raises, so a counted visit shows the next
 * time the list is fetched.
 */
import { card, heading, margin } from '../designs'
import { ok, picture, query, rows, worldState, type Api } from '../kit'
import { articles, articleCategories } from '../data/articles'
import { modules } from '../modules'

// As on a site whose module is newer than its themes.
modules.cms = {
  colors: null,
  additions: [{ page: 'DIY_INDEX', below: 'GoodsList', items: () => [card('Article', { ...heading('养宠知识', '/addon/cms/pages/list'), num: 3, margin: { ...margin, top: 0, bottom: 10 } })] }],
}

/**
 * The starting count is spread by the id: 3 gives 111, and 6 gives 222 % 190 = 32.
 */
const visits = worldState(() => Object.fromEntries(articles.map(({ id }) => [id, 37 * id % 190])))

export default function article(api: Api) {
  api.get('cms/category', () => ok({ data: articleCategories }))

  api.get('cms/article', (call) => {
    const { category_id, title = '', ...page } = query(call)
    const found = articles.filter(article => (!category_id || article.category_id === Number(category_id)) && article.title.includes(title))
    return ok(rows(found.map(({ id, title, drawing, create_time }) => ({
      id, title, image: picture(drawing), create_time, visit: visits(call)[id], visit_virtual: 200,
    })), page))
  })

  api.get('cms/article/:id', (call) => {
    const found = articles.find(({ id }) => id === Number(call.req.param('id')))
    if (!found) return ok([])
    const { id, title, drawing, create_time, summary = '', text } = found
    const [first, ...others] = text
    // The picture goes after the first paragraph, and a part such as '#Food' becomes a heading
    // without its mark.
    const content = `<p>${first}</p><p><img src="${picture(drawing)}"></p>${others.map(part => part.startsWith('#') ? `<h2>${part.slice(1)}</h2>` : `<p>${part}</p>`).join('')}`
    return ok({ id, title, create_time, summary, content, intro: summary || first, image: picture(drawing) })
  })

  api.put('cms/article/incVisit/:id', (call) => {
    visits(call)[Number(call.req.param('id'))]! += 1
    return ok()
  })
}
