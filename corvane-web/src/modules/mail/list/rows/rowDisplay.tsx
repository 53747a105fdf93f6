/*
 * Turns mail and conversation data into the pieces a list row shows, such as avatar, names and
 * time. Mails and conversations have an entry function each, and both go through renderAvatar and
 * renderTime, so the two kinds of row look alike. A conversation's participants are returned
 * unjoined, since joining them takes a hook, useSyntheticName. The highlight functions stand
 * apart: they choose which participant and which text to show for a search.
 */
import type { IUserProfile } from 'corvane-core-sdk';
import { MailItemNameShowMode, RecipientTypeConst } from 'corvane-interface';
import { foldText } from 'corvane-spec';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import {
  AvatarSize,
  DateTimeDisplay,
  MailAvatar,
  MailAvatarV2,
  MailGroupAvatar,
} from '#web/components/index.ts';
import type { SessionItemData } from '../data/listItems.ts';
import { AvatarWithCard } from './AvatarWithCard.tsx';

export type RowPerson = Pick<IUserProfile, 'displayName' | 'displayEmail' | 'avatarAddr'> & {
  type?: string;
};

interface RowPeople {
  from?: RowPerson;
  to?: readonly RowPerson[];
  nameShowMode: MailItemNameShowMode;
}

/**
 * In TO mode the first recipient stands for the mail; without one, the sender does.
 */
function pickPerson({ from, to, nameShowMode }: RowPeople) {
  return (nameShowMode === MailItemNameShowMode.TO ? to?.[0] : undefined) ?? from;
}

export function resolveMailListAvatarDataSource(
  mail: RowPeople & { avatarRcpFromServer?: RowPerson },
): RowPerson | undefined {
  return mail.avatarRcpFromServer ?? pickPerson(mail);
}

/**
 * An empty server name counts as missing, hence || and not ??. The result is an empty string if
 * the picked person has no name either; the address is not used in its place.
 */
export function resolveMailListSyntheticName(
  mail: RowPeople & { displayNameFromServer?: string },
): string {
  return mail.displayNameFromServer || (pickPerson(mail)?.displayName ?? '');
}

/** The first participant whose name or email address contains a search word. */
export function resolveHighlightSyntheticName(
  { from, to = [], cc = [] }: { from?: RowPerson; to?: RowPerson[]; cc?: RowPerson[] },
  highlightKeywords: readonly string[],
) {
  // The order is a ranking: a hit in from beats one in to, which beats one in cc. Within a group
  // the order of the keywords goes first: for the words "bo", "an" and the recipients "an", "bo",
  // the second recipient wins.
  const participants = [
    ['from', from ? [from] : []],
    ['to', to],
    ['cc', cc],
  ] as const;
  for (const [type, people] of participants) {
    for (const keyword of highlightKeywords) {
      for (const { displayName, displayEmail } of people) {
        // Tries the name before the address, in exact case. For the name "Ann", an address
        // starting with "ann" and the word "ann", it yields the address; getHighlightedName, given
        // that result, folds the case and returns "Ann".
        const syntheticName = [displayName, displayEmail].find((text) => text.includes(keyword));
        if (syntheticName !== undefined) return { type, syntheticName, displayEmail, displayName };
      }
    }
  }
  return undefined;
}

/** Prefers the person's name to the email address if it contains a search word in any case. */
export function getHighlightedName(
  { displayName, syntheticName }: { displayName: string; syntheticName: string },
  highlightKeywords: readonly string[],
): string {
  const name = foldText(displayName);
  const isHit = highlightKeywords.some((keyword) => name.includes(foldText(keyword)));
  return isHit ? displayName : syntheticName;
}

/**
 * Works without a person: name and address become empty strings. A mail group gets the group
 * avatar even if it has a picture.
 */
function renderAvatar(person: RowPerson | undefined, size: number) {
  const { displayName = '', displayEmail = '', avatarAddr } = person ?? {};
  // The rows of grouped lists come without a picture's URL.
  const Avatar = avatarAddr ? MailAvatar : MailAvatarV2;
  return (
    <AvatarWithCard address={displayEmail} displayName={displayName}>
      {person?.type === RecipientTypeConst.MailGroup ? (
        <MailGroupAvatar size={size} />
      ) : (
        <Avatar
          size={size}
          displayName={displayName}
          displayEmail={displayEmail}
          avatarAddr={avatarAddr}
        />
      )}
    </AvatarWithCard>
  );
}

export function renderTime(timestamp: number, { timeZone, utcOffsetMinutes }: SafeTimeZoneInfo) {
  return (
    <DateTimeDisplay
      timestamp={timestamp}
      timeZoneId={timeZone}
      utcOffsetMinutes={utcOffsetMinutes}
    />
  );
}

export type MailDisplayInfo = ReturnType<typeof getMailDisplayInfoByOriginData>;

export function getMailDisplayInfoByOriginData(
  mail: RowPeople & {
    subject: string;
    summary: string;
    hasAttach?: boolean;
    read?: boolean;
    timestamp: number;
    avatarSize?: number;
    timeZone: SafeTimeZoneInfo;
    avatarRcpFromServer?: RowPerson;
    displayNameFromServer?: string;
  },
) {
  const { subject, summary, hasAttach = false, avatarSize = AvatarSize.l } = mail;
  // displayEmail belongs to the person in the avatar; the name is chosen separately and may come
  // from the server.
  const person = resolveMailListAvatarDataSource(mail);
  return {
    avatar: renderAvatar(person, avatarSize),
    isRead: Boolean(mail.read),
    syntheticName: resolveMailListSyntheticName(mail),
    displayEmail: person?.displayEmail,
    displayTime: renderTime(mail.timestamp, mail.timeZone),
    subject,
    summary,
    hasAttach,
  };
}

export type SessionDisplayInfo = ReturnType<typeof getSessionDisplayInfoByOriginData>;

export function getSessionDisplayInfoByOriginData(
  session: SessionItemData,
  { avatarSize, timeZone }: { avatarSize: number; timeZone: SafeTimeZoneInfo },
) {
  // Without an avatarRcp the first participant is pictured; an empty from gives an avatar without
  // name and address, not an error.
  const { from, read, totalCount, clientExtraInfo } = session;
  return {
    avatar: renderAvatar(clientExtraInfo?.avatarRcp ?? from[0], avatarSize),
    isRead: read,
    totalCount,
    displayInfos: from,
    displayTime: renderTime(session.timestamp, timeZone),
  };
}
