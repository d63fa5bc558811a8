import { SubMenu } from '#/foundations/screenEnums'
import { ImageActions } from '#/reading/annotationBar/ImageActions'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** What can be done with the picture in the image viewer. */
export function ImageActionsSheet() {
  const imageUrl = globalState(
    ({ mobileDocumentImageModalData: image }) => image?.linkedSrc ?? image?.src,
  )
  return (
    <TitledSheet sheet={SubMenu.ImageActions} title="Image actions" openHeight={300}>
      <List>{imageUrl ? <ImageActions imageUrl={imageUrl} /> : null}</List>
    </TitledSheet>
  )
}
