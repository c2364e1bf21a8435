import type { CommunityPost } from './api'

export type Columns = [left: CommunityPost[], right: CommunityPost[]]

/** Of the words below a picture, in the same unit as the width. */
const WORDS = 52
const WIDTH = 172.5
/** A picture higher than this for its width is cut: one post doesn't fill the screens below it. */
const TALLEST = 2

const round = (value: number) => Math.round(value * 100) / 100

/** What a tile shows of its picture: width and height, 0 where the server doesn't tell. */
export function coverSize({ content_cover_width: width, content_cover_height: height }: CommunityPost) {
  return { width, height: Math.min(height, width * TALLEST) }
}

const tileHeight = (post: CommunityPost) => {
  const { width, height } = coverSize(post)
  return height > 0 ? round(height * (WIDTH / width)) + WORDS : NaN
}

const columnHeight = (posts: CommunityPost[]) => posts.reduce((sum, post) => round(sum) + tileHeight(post), 0)

export const dealInTurn = (posts: CommunityPost[]): Columns => [posts.filter((_, index) => index % 2 === 0), posts.filter((_, index) => index % 2 === 1)]

/**
 * Deals a new page of posts to two columns in turn, then moves the last ones over while that brings the ends closer. What
 * stood there before keeps its place, so that nothing jumps under the reader's eyes.
 */
export function balanceWaterfallColumns(page: CommunityPost[], [before, after]: Columns = [[], []]): Columns {
  const [odd, even] = dealInTurn(page)
  const left = [...before, ...odd]
  const right = [...after, ...even]
  const heights = [columnHeight(left), columnHeight(right)] as [number, number]
  const isTooLong = (posts: CommunityPost[], more: number) => more > 0 && more > tileHeight(posts[posts.length - 1]!)
  const moveLast = (from: CommunityPost[], to: CommunityPost[], sign: 1 | -1) => {
    const post = from.pop()!
    to.push(post)
    heights[0] -= sign * tileHeight(post)
    heights[1] += sign * tileHeight(post)
  }
  // Without the size of each picture the heights are no numbers, and nothing moves.
  for (;;) {
    const more = heights[0] - heights[1]
    if (isTooLong(left, more)) moveLast(left, right, 1)
    else if (isTooLong(right, -more)) moveLast(right, left, -1)
    else return [left, right]
  }
}
