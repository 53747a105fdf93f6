/*
 * Lets the owner of a mailbox list, grant, change and revoke other people's access to it, and lets
 * an invited member accept. Grants are stored with the mailbox being shared, so accepting is the
 * one operation here that writes to a mailbox other than the caller's. A grant that needs
 * confirmation starts as PENDING and is mailed a link; acceptance turns it into APPROVED. Before
 * touching any grants, the handlers compare the address in the request with the caller's own
 * account.
 */
import type { SharedMember } from 'corvane-request-routes';
import { z } from 'zod';
import { findByEmail, staff } from '../../directory/directory.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { readDelegates, sharedWithMe, writeDelegates } from '../../settings/delegates.ts';
import { changeOrRefuse } from '../../settings/findOrRefuse.ts';
import { html } from '../../signIn/html.ts';
import { type Call, flag, type Handlers, handler, number } from '../Handler.ts';
import { writeHandler } from './writeHandler.ts';

const write = writeHandler('DELEGATION_CHANGED', { isForOwner: true });

/**
 * Addresses are compared with strict equality throughout, so they are lowercased on arrival; this
 * relies on stored addresses being lower case too.
 */
const address = z.email().toLowerCase();
const owner = { userIdOrEmail: address };
const paging = {
  offset: number.int().min(0).default(0),
  limit: number.int().min(1).max(200).default(200),
};
const member = z.object({ value: address, type: z.string() });
/**
 * Zod drops keys that are not listed, so a client cannot slip in its own source or status when a
 * member is spread into a grant. An empty batch is refused.
 */
const grants = z
  .array(
    member.extend({
      relationships: z.array(z.enum(['SEND_AS', 'SEND_ON_BEHALF', 'LOGIN'])),
      sendMimeType: z.object({ email: z.boolean(), calendar: z.boolean() }).partial().optional(),
    }),
  )
  .min(1);

function requireOwner({ mailbox }: Call, email: string): void {
  if (email !== mailbox.account.email)
    throw new ServiceRefusal('delegate.forbidden', 'Only its owner can manage a mailbox.');
}

/**
 * Applies one change to each named member, every round working on the list left by the round
 * before. A change that returns undefined revokes the grant, so naming a member twice in one
 * revocation fails at the second mention, when the grant is already gone.
 */
function changeGrants<Member extends { value: string }>(
  call: Call,
  { userIdOrEmail, members }: { userIdOrEmail: string; members: Member[] },
  change: (grant: SharedMember, member: Member) => SharedMember | undefined,
): void {
  requireOwner(call, userIdOrEmail);
  let delegates = readDelegates(call.mailbox);
  for (const member of members) {
    delegates = changeOrRefuse(
      delegates,
      ({ value }) => value === member.value,
      'delegate',
      (grant) => {
        // Throwing inside the callback leaves the loop before the list is written, so one
        // administrator's grant in the batch stops the whole batch from being stored.
        if (grant.source === 'ADMIN')
          throw new ServiceRefusal(
            'delegate.readOnly',
            'Only an administrator can change this access.',
          );
        return change(grant, member);
      },
    );
  }
  writeDelegates(call, call.mailbox, delegates);
}

function invite({ postOffice, origin, mailbox: { account } }: Call, email: string): void {
  // URLSearchParams escapes the address; a plus sign in it would otherwise be read back from the
  // link as a space.
  const query = new URLSearchParams({ applyId: account.email, action: 'agreed' });
  postOffice.notify(
    email,
    `${account.displayName} wants to share a mailbox with you`,
    html`<p>${account.displayName} (${account.email}) asks you to act for this mailbox.</p>
      <p><a id="delegateConfirmationAccept" href="${origin}/corvane/internalLinks/operateDelegate?${`${query}`}">Accept</a></p>`,
  );
}

export const delegationHandlers: Handlers = {
  AccountListSharedMembers: handler(
    { ...owner, ...paging },
    ({ userIdOrEmail, offset, limit }, call) => {
      requireOwner(call, userIdOrEmail);
      const members = readDelegates(call.mailbox);
      // The total counts all members, not just the page. With 5 members, offset 4 and limit 200,
      // the page holds one member and the total is 5; an offset past the end gives an empty page.
      return { members: members.slice(offset, offset + limit), total: members.length };
    },
  ),

  AccountListSharedWithMe: handler(
    { ...owner, ...paging },
    ({ userIdOrEmail, offset, limit }, call) => {
      requireOwner(call, userIdOrEmail);
      const targets = sharedWithMe
        .read(call.mailbox)
        .map((grant) => ({ ...grant, email: grant.value }));
      return { targets: targets.slice(offset, offset + limit), total: targets.length };
    },
  ),

  AccountAddSharedMembers: write(
    'Grant access to the mailbox',
    { ...owner, members: grants, requireConfirmation: flag.default(false) },
    ({ userIdOrEmail, members, requireConfirmation }, call) => {
      requireOwner(call, userIdOrEmail);
      const delegates = readDelegates(call.mailbox);
      for (const grant of members) {
        const name = findByEmail(staff, grant.value)?.name;
        // A delegate must have a named entry in the staff directory, and owners cannot delegate to
        // themselves.
        if (!name || grant.value === userIdOrEmail)
          throw new ServiceRefusal(
            'delegate.invalidMember',
            '{0} cannot be a delegate.',
            grant.value,
          );
        // Members accepted earlier in the loop are in the list already, so this also catches an
        // address that appears twice in one request.
        if (delegates.some(({ value }) => value === grant.value))
          throw new ServiceRefusal('delegate.exists', '{0} is a delegate already.', name);
        // The USER source is what keeps the grant open to later changes, since changeGrants
        // refuses those marked ADMIN.
        delegates.push({
          ...grant,
          name,
          source: 'USER',
          status: requireConfirmation ? 'PENDING' : 'APPROVED',
        });
      }
      writeDelegates(call, call.mailbox, delegates);
      // Invitations go out after the write, so a recipient who follows the link at once finds the
      // pending grant in place.
      for (const { value } of requireConfirmation ? members : []) invite(call, value);
    },
  ),

  AccountUpdateSharedMembers: write(
    'Change access to the mailbox',
    { ...owner, members: grants },
    (parameters, call) =>
      changeGrants(call, parameters, (grant, changes) => ({ ...grant, ...changes })),
  ),

  AccountDeleteSharedMembers: write(
    'Revoke access to the mailbox',
    { ...owner, members: z.array(member).min(1) },
    (parameters, call) => changeGrants(call, parameters, () => undefined),
  ),

  AccountAcceptSelfServiceDelegate: write(
    'Accept access to a mailbox',
    { ownerEmail: address, memberEmail: address },
    ({ ownerEmail, memberEmail }, call) => {
      // Here the caller must be the invited member, not the owner: nobody can accept on another
      // person's behalf.
      requireOwner(call, memberEmail);
      const mailbox = call.mailboxOf(ownerEmail);
      if (!mailbox) throw new ServiceRefusal('delegate.notInvited', 'There is no such invitation.');
      // The grant is looked up in the owner's mailbox, and an address without one is refused.
      // Accepting twice does no harm, as the status is simply set to APPROVED again.
      const accepted = changeOrRefuse<SharedMember>(
        readDelegates(mailbox),
        ({ value }) => value === memberEmail,
        'invitation',
        (grant) => ({ ...grant, status: 'APPROVED' }),
      );
      writeDelegates(call, mailbox, accepted);
    },
  ),
};
