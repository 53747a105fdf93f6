/** Addresses that the application sets before it shows the widgets. */
export const settings = {
  /** The usage agreement of the assistant. */
  agreementUrl: '',
  /** Shown while the assistant works; a drawn one unless it is set. */
  loadingImageUrl: '',
};
