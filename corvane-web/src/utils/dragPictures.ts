import { avatarProtocol, mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';

/** Their URLs open nowhere else, and name the account. */
const isOwnUrl = (url: string) =>
  [avatarProtocol, mailAttachmentDownloadProtocol].some((protocol) => url.startsWith(protocol));

const dragIdType = 'application/x-corvane-drag';
let latestDrag: { id: string; html: string } | undefined;

/** Other programs get a dragged picture as a file, and only the editors of this page where it comes from. */
export function hideOwnPictures({ dataTransfer }: DragEvent): void {
  if (!dataTransfer) return;
  if (isOwnUrl(dataTransfer.getData('text/uri-list'))) dataTransfer.clearData('text/uri-list');
  const html = dataTransfer.getData('text/html');
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const pictures = [...body.querySelectorAll('img')].filter(({ src }) => isOwnUrl(src));
  if (pictures.length === 0) return;
  for (const picture of pictures) picture.replaceWith(picture.alt);
  latestDrag = { id: crypto.randomUUID(), html };
  dataTransfer.setData(dragIdType, latestDrag.id);
  dataTransfer.setData('text/html', body.innerHTML);
}

/** What an editor gets of a drop, with the pictures that `hideOwnPictures` has taken out. */
export function restoreOwnPictures(dropped: DataTransfer): DataTransfer {
  if (!latestDrag || dropped.getData(dragIdType) !== latestDrag.id) return dropped;
  const whole = new DataTransfer();
  whole.setData('text/html', latestDrag.html);
  whole.setData('text/plain', dropped.getData('text/plain'));
  return whole;
}
