const card = { componentStartBgColor: '#FFFFFF', topRounded: 12, bottomRounded: 12, margin: { top: 10, bottom: 0, both: 12 } }

/** The page of a goods that no designer has drawn: pictures and price, what to know and choose, the description, and the bar to buy. */
export function usualDesign(page: string): string {
  // Pages of one activity may have a second design, around a banner: "DIY_FRIEND_HELP_ACTIVITY_GOODS_DETAIL".
  const kind = page.replace('ACTIVITY_', '').replace(/^DIY|_([A-Z])([A-Z]*)/g, (_, first = '', rest = '') => first + rest.toLowerCase())
  return JSON.stringify({
    global: { pageStartBgColor: '#F6F6F6' },
    value: [
      { componentName: `${kind}BasicInfo`, menuContent: [] },
      { componentName: `${kind}PurchaseService`, ...card, serviceConfig: ['spec_select', 'delivery', 'instructions', 'guarantee'] },
      { componentName: `${kind}Desc`, ...card, isShow: true, margin: { ...card.margin, bottom: 10 } },
      { componentName: `${kind}Bottom` },
    ].map(item => ({ id: item.componentName, ...item })),
  })
}
