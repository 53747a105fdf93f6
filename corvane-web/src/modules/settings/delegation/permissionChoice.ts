/*
 * Holds the rules for the permission part of the invitation dialog, as pure functions without
 * React. A member's grant becomes a `PermissionChoice`, the user's input changes it, and it is
 * checked before being turned back into rights for the request. Changes return new objects, which
 * the dialog relies on to notice edits.
 */
import type { DelegateRelationship, SendMimeType, SharedMember } from 'corvane-request-routes';
import type { ParseKeys } from 'i18next';
import {
  buildRelationships,
  readPermissions,
  readScope,
  type SendRelationship,
} from './permissions.ts';

export interface PermissionChoice {
  /**
   * Separate from `relationships`, so that a choice can keep its send right and scopes while
   * sending is off.
   */
  sendEnabled: boolean;
  relationships: readonly DelegateRelationship[];
  sendMimeType: Required<SendMimeType>;
}

/** What the organisation lets its members delegate. */
export type AllowedScopes = { allowEmail: boolean; allowCalendar: boolean };

const hasSendRight = ({ relationships }: Pick<PermissionChoice, 'relationships'>) =>
  relationships.some((relationship) => relationship !== 'LOGIN');

export function toPermissionChoice(member: SharedMember | undefined): PermissionChoice {
  const relationships = member?.relationships ?? [];
  return {
    relationships,
    sendEnabled: hasSendRight({ relationships }),
    sendMimeType: readScope(member?.sendMimeType),
  };
}

/** Leaves exactly the chosen send right. The first one starts with all allowed scopes. */
export function chooseSendRelationship(
  choice: PermissionChoice,
  chosen: SendRelationship,
  { allowEmail, allowCalendar }: AllowedScopes,
): PermissionChoice {
  // A scope that the user has set survives a switch between send rights; the allowed scopes are
  // used when there was no send right before.
  return {
    ...choice,
    relationships: [...choice.relationships.filter((other) => other === 'LOGIN'), chosen],
    sendMimeType: hasSendRight(choice)
      ? choice.sendMimeType
      : { email: allowEmail, calendar: allowCalendar },
  };
}

export function findChoiceProblem(choice: PermissionChoice): ParseKeys | undefined {
  const { sendEnabled, relationships, sendMimeType } = choice;
  // With sending on, a send right is needed; with it off, `LOGIN` is the one right left that can
  // be granted.
  if (sendEnabled ? !hasSendRight(choice) : !relationships.includes('LOGIN')) {
    return 'admin.account.delegate.error.selectPermission';
  }
  const hasScope = sendMimeType.email || sendMimeType.calendar;
  return sendEnabled && !hasScope ? 'admin.account.delegate.error.selectSendScope' : undefined;
}

/** The rights as the dialog shows them: one send right at most, and none while sending is off. */
export function toGrantedRights({ sendEnabled, relationships, sendMimeType }: PermissionChoice) {
  const { sendPermission, dataPermission } = readPermissions(relationships);
  return {
    relationships: buildRelationships(sendEnabled ? sendPermission : 'none', dataPermission),
    ...(sendEnabled && { sendMimeType }),
  };
}
