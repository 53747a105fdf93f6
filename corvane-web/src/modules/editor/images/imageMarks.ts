/** The dataset key that marks an inserted image whose source is not final yet. */
export const pendingImageKey = 'corvanePendingImage';

/** The dataset keys of pasted images that have got another source. */
export const replacedImageKey = 'pasteReplaced';
export const uploadedImageKey = 'pasteUploaded';

/** What became of an image says nothing of its copy, which needs an upload of its own. */
export function removeImageMarks({ dataset }: HTMLImageElement): void {
  for (const key of [pendingImageKey, replacedImageKey, uploadedImageKey]) delete dataset[key];
}
