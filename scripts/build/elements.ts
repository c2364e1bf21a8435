import { ElementTypes, NodeTypes, type NodeTransform, type TemplateChildNode } from '@vue/compiler-core'

/**
 * The framework puts an <img> without a text into each <image>, and screen readers then spell its address.
 * So a picture is silent, unless it has a name or a role of its own.
 */
const silentImages: NodeTransform = (node) => {
  if (node.type !== NodeTypes.ELEMENT || node.tag !== 'image' || node.props.some(({ name }) => name === 'role')) return
  const { loc } = node
  const isNamed = node.props.some(prop => (prop.type === NodeTypes.ATTRIBUTE ? prop.name : prop.arg?.loc.source) === 'aria-label')
  const [name, content] = isNamed ? ['role', 'img'] : ['aria-hidden', 'true']
  node.props.push({ type: NodeTypes.ATTRIBUTE, name, nameLoc: loc, value: { type: NodeTypes.TEXT, content, loc }, loc })
}

/** Beside an icon a bare text has no margin of its own, which is all that keeps them apart in old engines: so it becomes an element. */
const textsInRows: NodeTransform = (node) => {
  if (process.env.UNI_PLATFORM === 'app-harmony' || node.type !== NodeTypes.ELEMENT) return
  const isRow = node.props.some(prop => prop.type === NodeTypes.ATTRIBUTE && prop.name === 'class' && /(^|\s)(row|gap-\S+)(\s|$)/.test(prop.value?.content ?? ''))
  if (!isRow || !node.children.some(({ type }) => type === NodeTypes.ELEMENT)) return
  const isWords = (child: TemplateChildNode) => child.type === NodeTypes.INTERPOLATION || (child.type === NodeTypes.TEXT && !!child.content.trim())
  const children: TemplateChildNode[] = []
  for (const child of node.children) {
    const last = children[children.length - 1]
    if (!isWords(child)) children.push(child)
    else if (last?.type === NodeTypes.ELEMENT && last.loc.source === '') last.children.push(child)
    else children.push({ type: NodeTypes.ELEMENT, ns: node.ns, tag: process.env.UNI_PLATFORM === 'h5' ? 'uni-text' : 'text', tagType: ElementTypes.ELEMENT, props: [], children: [child], loc: { ...child.loc, source: '' }, codegenNode: undefined })
  }
  node.children = children
}

/** In the browser each <view> is a component of the framework, for the sake of its hover settings. One without them needs only the element. */
const plainViews: NodeTransform = (node) => {
  if (process.env.UNI_PLATFORM !== 'h5' || node.type !== NodeTypes.ELEMENT || node.tag !== 'view') return
  const needsComponent = node.props.some((prop) => {
    if (prop.type === NodeTypes.ATTRIBUTE) return /^(hover-|ref$)/.test(prop.name)
    // A record of settings may hold anything; "change:" names a script that runs beside the elements.
    return prop.name === 'bind' && /^$|^(hover-|ref$|change:)/.test(prop.arg?.loc.source ?? '')
  })
  if (needsComponent) return
  node.tag = 'uni-view'
  node.tagType = ElementTypes.ELEMENT
}

/** What the build changes in the elements that a page's template writes. */
export const elementChanges = [silentImages, textsInRows, plainViews]
