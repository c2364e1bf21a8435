/*
 * Accepts uploads as form files or as base64 text and answers with the url under which keepUpload
 * stored them.
 */
import { body, fail, ok, type Api, type Call } from '../kit'
import { keepUpload } from '../pictures'

async function save(call: Call) {
  const { file } = await call.req.parseBody()
  if (!(file instanceof File)) return fail('请选择要上传的文件')
  return /\.\w+$/.test(file.name) ? ok({ url: keepUpload(call, file) }) : fail('文件格式不支持')
}

export default function file(api: Api) {
  api.get('file/config', () => ok({ upload_max_filesize: { num: 10 * 1024 } }))
  for (const kind of ['image', 'video', 'audio', 'document']) api.post(`file/${kind}`, save)

  api.post('file/image/base64', async (call) => {
    const { content } = await body(call)
    // The data prefix is optional, and bare base64 counts as image/png. Without a match the empty
    // array leaves text undefined. A type of image/jpeg names the file picture.jpeg.
    const [, type = 'image/png', text] = /^(?:data:([^;]+);base64,)?(.+)$/s.exec(content ?? '') ?? []
    if (!text) return fail('请选择要上传的图片')
    const bytes = Uint8Array.from(atob(text), letter => letter.charCodeAt(0))
    return ok({ url: keepUpload(call, new File([bytes], `picture.${type.split('/')[1]}`, { type })) })
  })
}
