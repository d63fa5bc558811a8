import { Hono } from 'hono'
import type { RequestEnv } from '../serverContext'
import { paintPicture } from './paintPicture'

/** The covers and illustrations of the sample library, painted when somebody looks. */
export function pictureCalls(): Hono<RequestEnv> {
  return new Hono<RequestEnv>().get('/pictures/:file{.+\\.png}', async (c) => {
    const picture = await paintPicture(c.req.param('file').replace(/\.png$/, ''))
    return picture
      ? c.body(new Uint8Array(picture), 200, {
          'content-type': 'image/png',
          'cache-control': 'public, max-age=31536000, immutable',
        })
      : c.notFound()
  })
}
