export interface ChosenFile {
  /** Stands for the file until the page is closed. */
  path: string
  size: number
  name: string
}

interface Choice {
  /** "image/*"; nothing lets any file be chosen. */
  accept?: string
  many?: boolean
  camera?: boolean
}

const files = new Map<string, File>()

/** What the browser has handed over for this path. */
export const chosenFile = (path: string) => files.get(path)

function take(file: File): ChosenFile {
  const path = URL.createObjectURL(file)
  files.set(path, file)
  return { path, size: file.size, name: file.name }
}

/** Browsers before Safari 16.4 and Chrome 113 don't tell that nothing was chosen: those inputs go with the next answer. */
const waiting = new Set<HTMLInputElement>()

/** The browser's own chooser. Rejects like a phone's when the member turns back. */
export const chooseFiles = ({ accept = '', many = false, camera = false }: Choice = {}) =>
  new Promise<ChosenFile[]>((resolve, reject) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple: many, hidden: true })
    if (camera) input.capture = 'environment'
    const end = () => {
      waiting.forEach(input => input.remove())
      waiting.clear()
    }
    input.onchange = () => {
      end()
      resolve([...(input.files ?? [])].map(take))
    }
    input.oncancel = () => {
      end()
      reject({ errMsg: 'choose:fail cancel' })
    }
    // Safari forgets an input that isn't in the document, and with it what is being chosen.
    document.body.append(input)
    waiting.add(input)
    input.click()
  })
