/*
 * Holds the responses to an invitation in one table, each with its status, name and coloured icon.
 * The buttons, the menu and the search by status all read this table, so its entries are the same
 * objects everywhere.
 */
import { AcceptIcon, RejectIcon, TentativeIcon } from 'corvane-component';
import { CalendarReplyEventActionType } from 'corvane-interface';
import { styled } from 'styled-components';

/**
 * The $ keeps styled-components from passing the prop on to the span in the page.
 */
const Colored = styled.span<{ $token: 'colorTextPass' | 'colorTextWarn' | 'colorTextError' }>`
  display: inline-flex;
  flex: none;
  color: ${({ theme, $token }) => theme[$token]};
`;

export const AcceptIconNode = (
  <Colored $token="colorTextPass">
    <AcceptIcon size={14} />
  </Colored>
);

export const TentativeIconNode = (
  <Colored $token="colorTextWarn">
    <TentativeIcon size={14} />
  </Colored>
);

export const RejectIconNode = (
  <Colored $token="colorTextError">
    <RejectIcon size={14} />
  </Colored>
);

/** The responses that a user can give, in the order in which they are offered. */
export const eventResponses = [
  { status: CalendarReplyEventActionType.Accepted, name: 'accept', icon: AcceptIconNode },
  { status: CalendarReplyEventActionType.Tentative, name: 'tentative', icon: TentativeIconNode },
  { status: CalendarReplyEventActionType.Declined, name: 'decline', icon: RejectIconNode },
] as const;

/**
 * Derived from the table, so the names stay literals and can form translation keys.
 */
export type EventResponse = (typeof eventResponses)[number];

/**
 * Gives undefined without a status, and for NeedsAction, which isn't in the table.
 */
export const findEventResponse = (status: CalendarReplyEventActionType | undefined) =>
  eventResponses.find((response) => response.status === status);
