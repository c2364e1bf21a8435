let errands = 0

/**
 * Runs something that covers the app with a screen of the phone (camera, album, permission dialog, settings).
 * A page that shows again because of it must keep what the member has chosen: see `reloadOnShow`.
 */
export const whileAway = async <T>(errand: () => Promise<T>) => {
  errands++
  try {
    return await errand()
  } finally {
    errands--
  }
}

export const isAway = () => errands > 0
