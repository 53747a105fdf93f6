/** The dataset key that marks an inserted image whose source is not final yet. */
export const pendingImageKey = 'corvanePendingImage';
