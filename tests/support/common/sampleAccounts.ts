/** The development service's account with a full mailbox. */
export const sampleEmail = 'clara.whitfield@northmere.example';

/** A colleague of hers, with an almost empty mailbox. */
export const colleagueEmail = 'jonas.adeyemi@northmere.example';
