/*
 * Keeps all mail groups as one list in the organisation's records and works out who receives a
 * mail to a group. Each operation reads the list afresh, and each change writes it back whole, so
 * separate stores over the same database see the same groups. `resolve` checks in turn whether the
 * group accepts the sender, whether it was visited before and whether the mail needs approval, and
 * only then goes on to the members.
 */
import type { Database } from 'better-sqlite3';
import { MailGroupAuthority, MailGroupType } from 'corvane-interface';
import { domainOf, type Person } from 'corvane-spec';
import { findByEmail } from '../directory/directory.ts';
import type { RecordStore } from '../mailbox/RecordStore.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { openOrganisationRecords } from './organisationRecords.ts';

export interface Member extends Person {
  /** Member lists are cached, and show a member who was added only from this time on. */
  listedFrom?: number;
}

export interface MailGroup extends Person {
  id: string;
  type: MailGroupType;
  members: readonly Member[];
  admins: readonly Person[];
  approvers: readonly Person[];
  allowedSenders: readonly Person[];
  applications: readonly (Person & { isExit: boolean; time: number })[];
  authority: MailGroupAuthority;
  needApprove: boolean;
  newMemberNotice: boolean;
  contactShare: boolean;
  memberExitNeedApprove: boolean;
  memberOnlyVisibleToAdmin: boolean;
}

/**
 * With `needsReview` set, this is a group whose reviewers have to decide, not a person to deliver
 * to.
 */
export type GroupRecipient = Person & { needsReview?: boolean };

/**
 * The groups made by `add` share these arrays until the list is read back, so a list has to be
 * replaced, not changed in place.
 */
const defaults = {
  type: MailGroupType.Normal,
  members: [],
  admins: [],
  approvers: [],
  allowedSenders: [],
  applications: [],
  authority: MailGroupAuthority.ALL,
  needApprove: false,
  newMemberNotice: false,
  contactShare: true,
  memberExitNeedApprove: false,
  memberOnlyVisibleToAdmin: false,
} satisfies Partial<MailGroup>;

/** The organisation's mail groups, including the groups that users make for themselves. */
export class MailGroupStore {
  readonly #records: RecordStore;

  constructor(database: Database) {
    this.#records = openOrganisationRecords(database);
  }

  list(): MailGroup[] {
    return (this.#records.read('mailGroups') ?? []) as MailGroup[];
  }

  find(email: string): MailGroup | undefined {
    return findByEmail(this.list(), email);
  }

  require(email: string): MailGroup {
    const group = this.find(email);
    if (group) return group;
    throw new ServiceRefusal('mailGroup.notFound', 'There is no such mail group.');
  }

  /** The user-made groups that a user belongs to; each has a drive. */
  groupsOf(email: string): MailGroup[] {
    return this.list().filter(
      ({ type, members }) => type === MailGroupType.ComboGroup && findByEmail(members, email),
    );
  }

  add(group: Person & Partial<MailGroup>): MailGroup {
    const email = group.email.toLowerCase();
    // The order matters: the caller's values replace the defaults, but the address in lower case
    // and the new id replace what the caller gave.
    const added = { ...defaults, ...group, email, id: crypto.randomUUID() };
    this.#records.write('mailGroups', [...this.list(), added]);
    return added;
  }

  change(group: MailGroup, changes: Partial<MailGroup>): MailGroup {
    // Builds on the group as passed in, not as stored, so a group that was read before another
    // change brings its old values back. If its id is no longer in the list, nothing is added.
    const changed = { ...group, ...changes };
    const groups = this.list().map((each) => (each.id === group.id ? changed : each));
    this.#records.write('mailGroups', groups);
    return changed;
  }

  remove({ id }: MailGroup): void {
    this.#records.write(
      'mailGroups',
      this.list().filter((each) => each.id !== id),
    );
  }

  /**
   * Who receives a mail to `recipient`, through nested groups; nothing if a group refuses it. A
   * group that has yet to approve the mail stands for its members.
   */
  resolve(
    recipient: Person,
    sender: string,
    { isApproved = false, seen = new Set<string>() } = {},
  ): GroupRecipient[] | undefined {
    const groups = this.list();
    const group = findByEmail(groups, recipient.email);
    if (!group) return [recipient];
    // At the top level a refusal makes the whole result undefined. For a nested group the caller
    // turns it into an empty list, so the other members still get the mail.
    if (!acceptsSender(group, sender)) return undefined;
    // Ends circles and repeated visits. If A holds B and x, and B holds A and y, a mail to A goes
    // to y and x. People aren't compared, so someone in two groups is listed twice.
    if (seen.has(group.id)) return [];
    seen.add(group.id);
    // A reviewer's own mail needs no approval.
    if (group.needApprove && !isApproved && !findByEmail(reviewersOf(group), sender)) {
      return [{ name: group.name, email: group.email, needsReview: true }];
    }
    // `isApproved` isn't handed on: approval by the outer group doesn't count for a nested one,
    // which can still ask for its own.
    return group.members.flatMap(({ name, email }) =>
      findByEmail(groups, email)
        ? (this.resolve({ name, email }, sender, { seen }) ?? [])
        : { name, email },
    );
  }
}

export function reviewersOf({ approvers, admins }: MailGroup): readonly Person[] {
  // Admins review only where no approvers are named; approvers replace them and don't add to them.
  return approvers.length > 0 ? approvers : admins;
}

function acceptsSender(group: MailGroup, sender: string): boolean {
  switch (group.authority) {
    case MailGroupAuthority.ALL:
      return true;
    case MailGroupAuthority.DOMAIN:
      return domainOf(sender) === domainOf(group.email);
    case MailGroupAuthority.MAILGROUP:
      // Looks at direct members only, so someone who belongs through a nested group isn't
      // accepted.
      return Boolean(findByEmail(group.members, sender));
    case MailGroupAuthority.WIHTELIST:
      return Boolean(findByEmail(group.allowedSenders, sender));
  }
}
