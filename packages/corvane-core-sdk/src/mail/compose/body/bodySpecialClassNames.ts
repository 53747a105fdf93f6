/** The classes by which editors find the current signature and the quoted mail in a body. */
export const bodySpecialClassNames = {
  signature: 'corvane-signature',
  quote: 'corvane-quote',
} as const;

/** Around a mail from elsewhere that is edited as a new one. */
export const editedCopyClassName = 'corvane-edited-copy';
