/** Runs wherever a stranger's words become script: a test gives the page this function, and counts its calls. */
export const TAKEN = 'taken'
const RUN = `${TAKEN}()`
const COVER = 'position:fixed;top:0;left:0;width:100vw;height:100vh;z-index:9999;background:#c00'

/** A nickname, a title, a post, a comment or a review: each is only a text, however odd. */
export const hostileWords = [
  // Signs by which the framework knows its own.
  '__PAGE_ID__',
  'json://',
  'json://{"toString":1}',
  `json://[{"name":"img","attrs":{"src":"x","onerror":"1&&(${RUN})"}}]`,
  `json://[{"name":"p","attrs":{"innerHTML":"<img src=x onerror=${RUN}>"}}]`,
  'wxs://',
  'wxs://["1","2","a.b"]',
  '__proto__',
  // Markup, and what filters and browsers read differently.
  `<img src=x onerror=${RUN}>`,
  `<img src="upload/goods/bowl.svg" alt='\\' alt=' onload=${RUN} onerror=${RUN} '>`,
  `<img src="upload/goods/bowl.svg" alt="&quot; onload=${RUN} x=&quot;">`,
  `<svg onload=${RUN}><script>${RUN}</script></svg>`,
  `</script><script>${RUN}</script>`,
  `<iframe srcdoc="<script>parent.${RUN}</script>"></iframe>`,
  `<a href="javascript:${RUN}">看这里</a>`,
  `<div style="${COVER}">账号异常</div>`,
  '<style>* { display: none !important }</style>',
  '<!--',
  // The end of a text in a script or a template.
  `"+${RUN}+"`,
  `\\"+${RUN}//`,
  `\${${RUN}}{{${RUN}}}`,
  `%22+${RUN}+%22`,
  `\u2028${RUN}\u2029\uD800`,
]

/** The address of a portrait, a picture or a cover. */
export const hostileAddresses = [
  `upload/x.svg#");${COVER};x:("`,
  `upload/x.svg#');${COVER};x:('`,
  `upload/x.svg#\n;${COVER};`,
  `upload/x.svg#);${COVER};x:(`,
  `upload/x.svg" onerror="${RUN}`,
  `javascript:${RUN}`,
  `data:text/html,<script>${RUN}</script>`,
  '__PAGE_ID__',
  `json://{"toString":1}`,
]

const words = ['nickname', 'content_title', 'content', 'comment_content', 'topic_name', 'explain_first']
const addresses = ['headimg', 'content_image', 'content_cover', 'content_image_thumb_mid', 'images', 'image_mid', 'image_small']

/** A record of the server, had its members written this. */
export function rewrite<T>(record: T, word: string, address = hostileAddresses[hostileWords.indexOf(word) % hostileAddresses.length]!): T {
  return JSON.parse(JSON.stringify(record), (name, value: unknown) => {
    if (words.includes(name) && typeof value === 'string') return word
    if (!addresses.includes(name)) return value
    return Array.isArray(value) ? value.map(() => address) : address
  }) as T
}
