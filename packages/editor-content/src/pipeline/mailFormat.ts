export const PRESERVED_BLOCK_CLASS_NAME_FORMAT_KEY = 'preservedBlockClassName';

/** The entries that this package adds to the core's format records. */
export interface MailFormat {
  [PRESERVED_BLOCK_CLASS_NAME_FORMAT_KEY]?: string;
  /** Declaration text of the background image with its size, position and repetition. */
  backgroundImageStyle?: string;
  preBorderBox?: boolean;
  isUnfoldedQuote?: boolean;
  mailBoxStyle?: string;
  mailTableStyle?: string;
  mailCellStyle?: string;
  mailAnchorStyle?: string;
  mailInlineStyle?: string;
  mailTextStyle?: string;
  mailImagePosition?: string;
}

/** The core's format types are closed, but it copies unknown entries along with its own. */
export const asMailFormat = (format: object): MailFormat => format;
