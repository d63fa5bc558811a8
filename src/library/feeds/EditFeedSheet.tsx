/*
 * Lets a person change the name and description of the feed that the list on screen belongs to.
 * The form itself holds the texts and checks them with findMistake, which refuses only when both
 * are empty. Accepted texts go to save, which stores the name as the feed's title.
 */
import { updateFeedDetails } from '#/documents/feeds/feeds'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { useListOnScreen } from '#/library/listOnScreen'
import { useRssFeeds } from '#/store/lists/libraryHooks'
import { createToast } from '#/store/toasts'
import { FormSheet } from '#/ui/sheet/FormSheet'

const logger = makeLogger('EditFeedSheet')

/** Name and description of the feed on screen. */
export function EditFeedSheet() {
  const { feedId } = useListOnScreen()
  // Undefined when there is no subscription under this id; the form then starts with empty texts.
  const feed = useRssFeeds()[feedId]
  // Nobody awaits this promise, so a failure has to be caught and shown here or it would end as an
  // unhandled rejection.
  const save = async ({ name, description }: { name: string; description: string }) => {
    try {
      await updateFeedDetails({
        feedId,
        title: name,
        description,
        options: { userInteraction: 'tap' },
      })
    } catch (error) {
      logger.error('Could not change the feed', { error })
      createToast({ content: 'The feed could not be changed', category: 'error' })
    }
  }
  return (
    <FormSheet
      sheet={SubMenu.EditFeed}
      title="Edit feed"
      openHeight={400}
      fields={[
        { name: 'name', label: 'Name', placeholder: 'Name' },
        {
          name: 'description',
          label: 'Description',
          placeholder: 'Description',
          multiline: true,
          numberOfLines: 4,
        },
      ]}
      initialTexts={{ name: feed?.name ?? '', description: feed?.description ?? '' }}
      findMistake={({ name, description }) =>
        name || description ? undefined : 'Please, enter a name or description'
      }
      onAccept={(texts) => void save(texts)}
    />
  )
}
