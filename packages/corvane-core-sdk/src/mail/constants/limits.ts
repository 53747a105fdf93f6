/** Ids per request when a batch task marks mail read or unread. */
export const MailUpdateReadStatusBatchLimit = 15;

/** Ids per request when a batch task changes tags. */
export const MailChangeTagBatchLimit = 15;

/** Up to this many selected mails are moved in one request, without a batch task. */
export const MoveMailBatchLimit = 15;

/** The longest folder or tag name, in UTF-16 code units. */
export const MailNavNameLengthLimit = 50;
