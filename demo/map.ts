/*
 * Serves one web page on which a point is picked by clicking a drawing. The query gives a starting
 * point or a region. The server turns either into a start coordinate and writes it into the page's
 * script. From there the browser works alone: each click moves the point, and the two buttons post
 * the choice or a close message to the parent window.
 */
import { areaChain } from './data/areas'
import { places } from './data/places'
import type { Api } from './kit'

/** The web page on which a member picks a point: a plain drawing in place of a real map. */
export function mapPage(demo: Api) {
  demo.get('/tianmap/index.html', (call) => {
    const { latng = '', region_id } = call.req.query()
    const { province, city, district } = areaChain(Number(region_id))
    // The narrowest match wins: district, then city, then province, and the first place of the
    // list when the region matches none.
    const named = places.find(place => place.district === district?.name) ?? places.find(place => place.city === city?.name)
      ?? places.find(place => place.province === province?.name) ?? places[0]!
    const [lat = 0, lng = 0] = latng.split(',').map(Number)
    // A missing, zero or non-numeric half of latng makes this test fail, so "31.2" alone starts at
    // the named place.
    const start = lat && lng ? { lat, lng } : { lat: named.lat, lng: named.lng }
    // Clicks are measured from start, not from the last point. With a step of 0.00002 degrees a
    // unit, a click at x 100, y -50 adds 0.002 to lng and 0.001 to lat; y is subtracted because it
    // grows downwards in the drawing.
    return call.html(`<!doctype html><html lang="zh"><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1">
<title>选择位置</title>
<style>
  body { margin: 0; height: 100vh; display: flex; flex-direction: column; font: 16px/1.5 sans-serif; color: #26323f }
  svg { flex: 1; min-height: 0; background: #eef3ea; touch-action: none }
  footer { display: flex; gap: 12px; padding: 16px; align-items: center } output { flex: 1 }
  button { height: 44px; padding: 0 20px; border: 0; border-radius: 22px; font: inherit; background: #e9f1f8; color: #2f6db5 }
  #take { background: #2f6db5; color: #fff }
</style>
<svg viewBox="-200 -260 400 520" preserveAspectRatio="xMidYMid slice" role="img" aria-label="地图">
  <path d="M-400-120H400M-400 60H400M-400 190H400M-130-500V500M40-500V500M170-500V500" stroke="#fff" stroke-width="16"/>
  <path d="M-400 130Q-100 80 60 150T400 110" stroke="#b9d6ee" stroke-width="26" fill="none"/>
  <rect x="-100" y="-90" width="110" height="120" rx="8" fill="#d9eadf"/><rect x="64" y="-80" width="80" height="110" rx="8" fill="#e6e3dc"/>
  <g id="pin"><path d="M0 0C-16-20-22-28-22-40a22 22 0 0 1 44 0C22-28 16-20 0 0z" fill="#c4382b"/><circle cy="-40" r="8" fill="#fff"/></g>
</svg>
<footer><output></output><button id="close">取消</button><button id="take">选这里</button></footer>
<script>
  const start = ${JSON.stringify(start)}, step = 0.00002
  const map = document.querySelector('svg'), pin = document.querySelector('#pin'), shown = document.querySelector('output')
  let point = start
  const show = () => shown.textContent = point.lat + ', ' + point.lng
  map.onclick = (event) => {
    const { x, y } = new DOMPoint(event.clientX, event.clientY).matrixTransform(map.getScreenCTM().inverse())
    pin.setAttribute('transform', 'translate(' + x + ' ' + y + ')')
    point = { lat: +(start.lat - y * step).toFixed(6), lng: +(start.lng + x * step).toFixed(6) }
    show()
  }
  const tell = (data) => parent.postMessage({ type: 'WEB_INVOKE_APPSERVICE', data: { name: 'postMessage', arg: { data } } }, '*')
  document.querySelector('#take').onclick = () => tell({ type: 'tianmap:select', data: point })
  document.querySelector('#close').onclick = () => tell({ type: 'tianmap:close' })
  show()
</script></html>`)
  })
}
