/*
 * Offers the actions for the picture in the image viewer, on a sheet whose list stays empty while
 * the store holds no picture with a source.
 */
import { useWindowDimensions } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { ImageActions } from '#/reading/annotationBar/ImageActions'
import { useShownPicture } from '#/reading/panels/images/useShownPicture'
import { globalState } from '#/store/state/globalState'
import type { DocumentImageModalData } from '#/store/state/stateTree'
import { List } from '#/ui/list/List'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** What can be done with the picture in the image viewer. */
export function ImageActionsSheet() {
  const image = globalState((state) => state.mobileDocumentImageModalData)
  return (
    <TitledSheet sheet={SubMenu.ImageActions} title="Image actions" openHeight={300}>
      <List>{image?.src ? <ActionsOfShown image={image} /> : null}</List>
    </TitledSheet>
  )
}

/**
 * A component of its own, as hooks can't be called conditionally and useShownPicture needs an
 * image. The actions work on the linked picture once that has been measured, else on the one in
 * the text.
 */
function ActionsOfShown({ image }: { image: DocumentImageModalData }) {
  return <ImageActions imageUrl={useShownPicture(image, useWindowDimensions()).src} />
}
