/*
 * Answers requests about contact folders and about who may use them. contactHandler refuses
 * storage that is not the caller's, then hands a new ContactAccess to the handler, which makes its
 * change and saves. Listing goes without that check, since it also shows what another owner shares
 * with the caller. A share has two halves: an acl entry on the owner's folder, written by grant,
 * and a folder with a source in the other person's book, added when the share is accepted.
 */
import { ContactFolderPermission } from 'corvane-interface';
import type { ContactFolderRecord } from 'corvane-request-routes';
import { personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { findByEmail } from '../directory/directory.ts';
import { type Call, flag, type Handlers, handler, jsonText } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { ContactBook, type ContactFolder, isFilingFolder } from './ContactBook.ts';
import { ContactAccess, permissionOf } from './contactAccess.ts';
import { emailList, withoutPeople } from './mailGroupRules.ts';
import { sendSystemMail } from './sendSystemMail.ts';

const { None, Read, ReadWrite } = ContactFolderPermission;

const storage = { storageOwner: z.string(), storageType: z.literal('corvane_mt_personalcontact') };
const folderName = z.string().trim().min(1).max(240);

/** Handles a request on the caller's own contact storage. */
export function contactHandler<Shape extends z.ZodRawShape, Body>(
  shape: Shape,
  handle: (parameters: z.output<z.ZodObject<Shape>>, access: ContactAccess, call: Call) => Body,
) {
  return (parameters: Record<string, unknown>, call: Call): Body => {
    // The storage parameters are checked here first, so a shape need not name them. The account's
    // email is taken to be in lower case, as only the request's side is lowered.
    const { storageOwner } = z.object(storage).parse(parameters);
    if (storageOwner.toLowerCase() !== call.mailbox.account.email) {
      throw new ServiceRefusal('contact.forbidden', 'These contacts are not yours.');
    }
    return handle(z.object(shape).parse(parameters), new ContactAccess(call), call);
  };
}

/**
 * storageTagId is set only for a folder with a source, where it is the id in the owner's book. The
 * total and the permission are passed in because the folder record alone cannot tell them.
 */
function toRecord(folder: ContactFolder, total: number, storagePerm: string): ContactFolderRecord {
  const { id, name, system, source, acl } = folder;
  const aclList = acl.map(({ perm, ...person }) => ({ rcp: personToProfile(person), perm }));
  const storageTagId = source?.folderId;
  return { id, name, system, storageTagId, total, storagePerm, shareInfo: { aclList } };
}

/**
 * Names are compared without regard to case. A rename passes its own id, so “Friends” can become
 * “friends”. Folders whose share was withdrawn are not in access.folders and do not block a name.
 */
function requireFreeName(access: ContactAccess, name: string, id?: string): void {
  const isTaken = access.folders.some(
    ({ folder }) => folder.id !== id && folder.name.toLowerCase() === name.toLowerCase(),
  );
  if (isTaken)
    throw new ServiceRefusal('contact.folderExists', 'A folder named “{0}” already exists.', name);
}

function requireCustomFolder(access: ContactAccess, id: string): ContactFolder {
  const { folder } = access.requireFolder(id);
  if (!folder.system) return folder;
  throw new ServiceRefusal('contact.systemFolder', 'Built-in folders cannot be changed.');
}

function openBookOf({ mailboxOf }: Call, email: string): ContactBook {
  const mailbox = mailboxOf(email);
  if (mailbox) return new ContactBook(mailbox);
  throw new ServiceRefusal('account.notFound', `There is no mailbox ${email}.`);
}

export const contactFolderHandlers: Handlers = {
  ContactsQueryContactsFolders: handler(
    { ...storage, funcName: z.literal('contactListTag') },
    ({ storageOwner }, call) => {
      const { email } = call.mailbox.account;
      if (storageOwner.toLowerCase() === email) {
        // For an accepted share, book and folderId are the owner's, so the total counts the
        // contacts there.
        const data = new ContactAccess(call).folders.map(({ folder, book, folderId, perm }) =>
          toRecord(folder, book.contactsIn(folderId).length, perm),
        );
        return { data };
      }
      const book = openBookOf(call, storageOwner);
      const data = book.state.folders.flatMap((folder) => {
        const perm = permissionOf(folder, email);
        const total = book.contactsIn(folder.id).length;
        // The acl is emptied on a copy, which keeps the other people on it out of the answer and
        // leaves the stored folder as it is.
        return perm === None ? [] : toRecord({ ...folder, acl: [] }, total, perm);
      });
      return { data };
    },
  ),

  ContactsCreateContactFolder: contactHandler(
    { funcName: z.literal('contactAddTag'), parameters: jsonText(z.object({ name: folderName })) },
    ({ parameters: { name } }, access) => {
      requireFreeName(access, name);
      const folder = access.own.addFolder(name);
      access.save();
      return { data: toRecord(folder, 0, ReadWrite) };
    },
  ),

  ContactsUpdateContactFolder: contactHandler(
    {
      funcName: z.literal('contactUpdateTag'),
      parameters: jsonText(z.object({ id: z.string(), name: folderName, timeTag: z.number() })),
    },
    ({ parameters: { id, name } }, access) => {
      requireFreeName(access, name, id);
      // The record is the one in the caller's own book, so renaming an accepted share leaves the
      // owner's name for it alone.
      requireCustomFolder(access, id).name = name;
      access.save();
      return {};
    },
  ),

  ContactsRemoveContactFolder: contactHandler(
    { funcName: z.literal('contactRemoveTag'), parameters: z.string() },
    ({ parameters: id }, access) => {
      access.own.removeFolder(requireCustomFolder(access, id).id);
      access.save();
      return {};
    },
  ),

  ContactsAcceptContactFolderShare: contactHandler(
    {
      funcName: z.literal('contactAddTag'),
      parameters: jsonText(
        z.object({ storageDesc: z.object({ owner: z.string() }), storageTagId: z.string() }),
      ),
    },
    ({ parameters: { storageDesc, storageTagId: folderId } }, { own }, call) => {
      const book = openBookOf(call, storageDesc.owner);
      const shared = book.findFolder(folderId);
      if (!shared || permissionOf(shared, own.owner) === None) {
        throw new ServiceRefusal('contact.notShared', 'This folder is not shared with you.');
      }
      const { owner } = book;
      // Accepting a share twice finds the folder added the first time instead of adding another. A
      // new one is named after the folder and its owner, such as “Clients (Ada)”.
      const folder =
        own.state.folders.find(
          ({ source }) => source?.owner === owner && source.folderId === folderId,
        ) ??
        own.addFolder(`${shared.name} (${call.accounts.find(owner)?.displayName})`, {
          owner,
          folderId,
        });
      // Only the caller's book has changed; the owner's was just read.
      own.save();
      return { data: toRecord(folder, book.contactsIn(folderId).length, None) };
    },
  ),

  ContactsChangeContactFolderShareTo: contactHandler(
    {
      shareObject: z.string(),
      addresses: emailList,
      isShare: flag,
      perm: z.enum([Read, ReadWrite, '']),
    },
    ({ shareObject, addresses, isShare, perm }, access, call) => {
      const { folder } = access.requireFolder(shareObject);
      // A folder that came from someone else cannot be passed on.
      if (folder.source || !isFilingFolder(folder.id)) {
        throw new ServiceRefusal('contact.notShareable', 'This folder cannot be shared.');
      }
      if (isShare && !perm) throw new ServiceRefusal('contact.noPermission', 'Name a permission.');
      const failList: { email: string }[] = [];
      // An address that cannot be granted goes into failList and does not stop the others.
      // Withdrawing ignores what the directory says, so people who are frozen or gone can still be
      // taken off the acl.
      for (const email of addresses) {
        const colleague = call.directory.find(email);
        if (!isShare) folder.acl = withoutPeople(folder.acl, [email]);
        else if (!colleague || colleague.isFrozen || colleague.email === access.own.owner) {
          failList.push({ email });
        } else grant(call, folder, { email: colleague.email, name: colleague.name, perm });
      }
      access.save();
      return { failList };
    },
  ),
};

/**
 * A person already on the acl just gets the new permission, without another mail. For a new one,
 * the mail's button and notice carry the owner and the folder id, the two values that accepting
 * the share asks for.
 */
function grant(call: Call, folder: ContactFolder, entry: ContactFolder['acl'][number]): void {
  const present = findByEmail(folder.acl, entry.email);
  if (present) {
    present.perm = entry.perm;
    return;
  }
  folder.acl.push(entry);
  const { email: owner, displayName } = call.mailbox.account;
  sendSystemMail(call, entry.email, {
    subject: `${displayName} shares contacts with you`,
    text: `${displayName} (${owner}) has shared the contact folder “${folder.name}” with you.`,
    button: {
      label: 'Add to my contacts',
      attributes: { id: 'bodyGoAddContactGroup', _owner: owner, _id: folder.id },
    },
    notice: { type: 'type_contact_group_share', owner, GroupId: folder.id },
  });
}
