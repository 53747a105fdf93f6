import type { EventParticipant } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { parseAddr } from 'corvane-spec';

export type ParticipantType = 'required' | 'optional' | 'meetingRoom';

export interface FreeBusyParticipant extends EventParticipant {
  type: ParticipantType;
}

/** What the entry line holds. */
export interface ParticipantEntry {
  email: string;
  name?: string;
  type: ParticipantType;
}

export const participantTypeKeys = {
  required: 'label.nocolon.required',
  optional: 'label.nocolon.optional',
  meetingRoom: 'label.nocolon.meeting.room',
} as const;

/** Adds the entry to the list or, with `editedEmail`, puts it in that participant's place. */
export function applyParticipantEntry(
  participants: readonly FreeBusyParticipant[],
  { type, ...entry }: ParticipantEntry,
  editedEmail?: string,
): EitherResult<readonly FreeBusyParticipant[]> {
  const email = entry.email.trim();
  if (!email) return ok(participants);
  const address = parseAddr(email);
  if (address.isErr()) {
    const code = GlobalErrCode.CALENDAR_FREE_BUSY_PARTICIPANT_EMAIL_INVALID;
    return err({ code, reason: 'email invalid' });
  }
  if (email !== editedEmail && participants.some((each) => each.email === email)) {
    const code = GlobalErrCode.CALENDAR_FREE_BUSY_PARTICIPANT_ALREADY_EXISTS;
    return err({ code, reason: 'participant already exists' });
  }
  const entered = { type, email, displayName: entry.name?.trim() || address.value.localPart };
  if (editedEmail === undefined) return ok([...participants, entered]);
  const edit = (each: FreeBusyParticipant) => (each.email === email ? { ...each, type } : entered);
  // Someone who was in both lists is now in one, once.
  const first = participants.find((each) => each.email === editedEmail);
  const others = participants.filter((each) => each === first || each.email !== editedEmail);
  return ok(others.map((each) => (each === first ? edit(each) : each)));
}
