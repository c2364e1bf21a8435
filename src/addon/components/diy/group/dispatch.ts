import { type Component, defineAsyncComponent } from 'vue'
import { nameOfWidget } from './widgetName'

type WidgetFile = { default: Component }

let files: Record<string, WidgetFile | (() => Promise<WidgetFile>)>

// A widget joins by standing in its folder. The browser loads one when a page names it; a phone carries them all,
// since the styles of parts that load later never reach a phone build.
// #ifdef H5
files = import.meta.glob<WidgetFile>(['/src/app/components/diy/*/index.vue', '/src/addon/*/components/diy/*/index.vue'])
// #endif
// #ifndef H5
files = import.meta.glob<WidgetFile>(['/src/app/components/diy/*/index.vue', '/src/addon/*/components/diy/*/index.vue'], { eager: true })
// #endif

export const diyComponentDispatch: Record<string, Component> = Object.fromEntries(
  Object.entries(files).map(([path, file]) => [nameOfWidget(path), typeof file === 'function' ? defineAsyncComponent(file) : file.default]),
)
