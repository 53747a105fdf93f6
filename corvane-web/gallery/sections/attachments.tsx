/*
 * Shows three sample attachments as cards, once in normal and once in compact form, and previews
 * them full screen on a click. The file names tie the two halves together: a name is a card's key
 * and also the uniqueKey of a preview entry, and the click passes it on as focusedKey. Both sets
 * of cards share the same entries, actions and preview node.
 */
import {
  type AttachmentAction,
  AttachmentBox,
  AttachmentCardListContainer,
  DownloadIcon,
  ForwardIcon,
  VisibilityOutlinedIcon,
} from 'corvane-component';
import { PreviewType } from 'corvane-interface';
import { getFileExtensionByName } from 'corvane-spec';
import {
  convertPreviewMetaToPreviewOption,
  resolvePreviewTitle,
  useFilePreviewInModal,
  usePreviewLayerTexts,
} from '#web/components/filePreview/index.ts';
import { assetsResolver, resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Attachments';

const picture = assetsResolver.resolve('image/appBg/seaside.jpg');
const files = ['Harbour.png', 'Offer 2214 for the extension of quay 4.pdf', 'Drawings.zip'];
/**
 * Fetches nothing: the promise resolves after two seconds and never rejects, so a caller that
 * awaits it has a pending phase to show.
 */
const download = () => new Promise((resolve) => setTimeout(resolve, 2000));

const actions: AttachmentAction[] = [
  {
    key: 'preview',
    title: 'Preview',
    icon: <VisibilityOutlinedIcon size={16} />,
    disabled: { tooltip: 'Not allowed here' },
  },
  { key: 'download', title: 'Download', icon: <DownloadIcon size={16} />, onClick: download },
];
const moreMenu = {
  label: 'More',
  actions: [{ key: 'forward', title: 'Forward', icon: <ForwardIcon size={16} /> }],
};

/**
 * Names double as keys, so two equal names in the list would clash here and among the cards.
 */
const entries = files.map((name) => ({
  uniqueKey: name,
  title: resolvePreviewTitle(name),
  onDownload: download,
  // Builds the option when called, not when the list is made. Harbour.png yields an image with the
  // shared picture; the PDF and the ZIP yield the unsupported type with its message.
  option: async () =>
    convertPreviewMetaToPreviewOption(
      name.endsWith('.png')
        ? { type: PreviewType.Image, name, imageSrc: picture }
        : { type: PreviewType.Unsupported },
      name,
      { unsupportedMessage: "This type of file can't be previewed." },
    ),
}));

export function Section() {
  // The mode stands after the spread, so it wins over a mode among the texts.
  const { show, previewNode } = useFilePreviewInModal({
    ...usePreviewLayerTexts(),
    mode: 'full-screen',
  });
  return (
    <Specimens title="Cards; a click opens the preview">
      {previewNode}
      {[false, true].map((isCompact) => (
        <Specimen key={String(isCompact)} label={isCompact ? 'compact' : 'normal'}>
          <AttachmentCardListContainer style={{ width: 840 }}>
            {files.map((name) => (
              <AttachmentBox
                key={name}
                name={name}
                description="248KB"
                isCompact={isCompact}
                thumbnailSrc={name.endsWith('.png') ? picture : undefined}
                fallbackIcon={
                  <img alt="" src={resolveFileTypeImageSrcPath(getFileExtensionByName(name))} />
                }
                actions={actions}
                moreMenu={moreMenu}
                onClick={() => show({ entries, focusedKey: name })}
              />
            ))}
          </AttachmentCardListContainer>
        </Specimen>
      ))}
    </Specimens>
  );
}
