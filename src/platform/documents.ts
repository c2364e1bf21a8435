import { whileAway } from './away'
import { inBrowser } from './build'
import { chooseFiles, type ChosenFile } from './fileChooser'
import { device } from './system'

/** iOS and HarmonyOS give the app no way to their documents: there a picture has to do. */
export const hasDocuments = () => device() === 'browser' || device() === 'android'

/** Lets the member pick files of any kind. Rejects like the other choosers, also when they turn back. */
export const openDocuments = (count: number): Promise<ChosenFile[]> =>
  whileAway(() => (inBrowser() ? chooseFiles({ many: count > 1 }) : chooseOnAndroid()))

const REQUEST = 4101
const CHOSEN = -1
/** More bytes than any upload takes. */
const LARGEST = 2 ** 31 - 1

interface Activity { onActivityResult?: (request: number, result: number, data: unknown) => void }

/** The bridge to Android's own objects; its published types know only short calls. */
interface Bridge {
  runtimeMainActivity: () => Activity
  newObject: (name: string, ...given: unknown[]) => unknown
  invoke: (target: unknown, method: string, ...given: unknown[]) => unknown
}

const bridge = () => plus.android as unknown as Bridge

/** One at a time: several come back in a form of their own, which the bridge to Android can't take apart. */
const chooseOnAndroid = () =>
  new Promise<ChosenFile[]>((resolve, reject) => {
    const android = bridge()
    const activity = android.runtimeMainActivity()
    const intent = android.newObject('android.content.Intent', 'android.intent.action.GET_CONTENT')
    android.invoke(intent, 'setType', '*/*')
    android.invoke(intent, 'addCategory', 'android.intent.category.OPENABLE')
    activity.onActivityResult = (request, result, data) => {
      if (request !== REQUEST) return
      if (result !== CHOSEN) return reject({ errMsg: 'chooseFile:fail cancel' })
      try {
        resolve([takeOver(activity, android.invoke(data, 'getData'))])
      } catch {
        reject({ errMsg: 'chooseFile:fail not readable' })
      }
    }
    android.invoke(activity, 'startActivityForResult', intent, REQUEST)
  })

/** What Android hands over is an address that uploads can't read, so the file is copied to the app's own. */
function takeOver(activity: Activity, uri: unknown): ChosenFile {
  const android = bridge()
  const resolver = android.invoke(activity, 'getContentResolver')
  const row = android.invoke(resolver, 'query', uri, null, null, null, null)
  android.invoke(row, 'moveToFirst')
  const read = (type: 'getString' | 'getLong', column: string) => android.invoke(row, type, android.invoke(row, 'getColumnIndex', column))
  const name = String(read('getString', '_display_name') ?? 'file')
  const size = Number(read('getLong', '_size')) || 0
  android.invoke(row, 'close')

  const path = `_doc/${Date.now()}${/\.\w+$/.exec(name)?.[0] ?? ''}`
  const from = android.invoke(resolver, 'openInputStream', uri)
  const to = android.newObject('java.io.FileOutputStream', plus.io.convertLocalFileSystemURL(path))
  // Android's own call for this came with version 10.
  const source = android.invoke('java.nio.channels.Channels', 'newChannel', from)
  android.invoke(android.invoke(to, 'getChannel'), 'transferFrom', source, 0, LARGEST)
  android.invoke(from, 'close')
  android.invoke(to, 'close')
  return { path, size, name }
}
