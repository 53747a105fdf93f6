import type { MailCalendarData } from 'corvane-core-sdk';

// This client has no calendar views yet. These are the places where they join an invitation mail.

/** The user's response to an invitation, with the buttons that change it. */
export const InvitationReplyStatus = (_props: { calendar: MailCalendarData }) => null;

/** The invitation's event in the user's calendar; undefined hides the link to it. */
export const useInvitationEvent = (_uid: string | undefined): { primaryId: string } | undefined =>
  undefined;
