/*
 * Handles the requests that carry files, plus the stepwise import of contacts that follows an
 * upload. ContactsPrepareImport parses the whole file and stores an ImportTask in the mailbox's
 * records; ContactsImportContacts is then called repeatedly, and each call takes the next batch
 * and moves the task's done forward until the task is cleared. The member import works in one
 * step, and the export builds its file from the chosen folders. The route function gives the file
 * requests their sign-in check and turns refusals into responses.
 */
import { type RequestKey, requestEndpoints } from 'corvane-interface';
import type { FailedContactImport } from 'corvane-request-routes';
import { ZodError, z } from 'zod';
import { type Call, type Handlers, handler, jsonText } from '../handlers/Handler.ts';
import type { Route } from '../http/Router.ts';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';
import { envelopes } from '../interfaces/envelopes.ts';
import { fileHeaders } from '../interfaces/files.ts';
import type { ServiceInterface } from '../interfaces/ServiceInterface.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { isFilingFolder } from './ContactBook.ts';
import { ContactAccess } from './contactAccess.ts';
import { type ContactCard, readContactFile, writeCsv, writeVCards } from './contactFiles.ts';
import { addMembers, emailAddress, requireAdministered } from './mailGroupRules.ts';

/**
 * A file with 250 cards takes three calls, which report 100, 200 and 250 as done.
 */
const importBatchSize = 100;

const charsets = [
  ...['utf-8', 'utf-16le', 'utf-16be', 'gb18030', 'big5', 'shift_jis', 'euc-kr', 'windows-874'],
  ...['windows-1251', 'windows-1252', 'windows-1254', 'windows-1258'],
];

interface ImportTask {
  id: string;
  groupId: string;
  repeat: 'skip' | 'overwrite';
  cards: ContactCard[];
  /**
   * Counts the cards tried so far, including those that failed, and is the index where the next
   * batch starts.
   */
  done: number;
}

const imported = (body = {}) => json({ ...body, code: '100' });

const prepareImport = handler(
  {
    file: z.file(),
    groupId: z.string(),
    charset: z.enum(charsets),
    repeat: z.enum(['skip', 'overwrite']),
  },
  async ({ file, groupId, charset, repeat }, call) => {
    // The folder is checked before the file is read, and again for each batch, since access may
    // change between the calls.
    new ContactAccess(call).requireWritableFolder(groupId);
    const cards = readContactFile(new TextDecoder(charset).decode(await file.arrayBuffer()));
    if (!cards) {
      const message = 'Choose a complete vCard file, or a CSV file with a column named “email”.';
      throw new ServiceRefusal('contact.unreadableFile', message);
    }
    const task: ImportTask = { id: crypto.randomUUID(), groupId, repeat, cards, done: 0 };
    // The cards wait here between requests. The client gets only the id and the total, and sends
    // the id back with each batch.
    call.mailbox.records.write('contactImport', task);
    return imported({ taskId: task.id, total: cards.length });
  },
);

const importMembers = handler(
  { file: z.file(), groupId: z.string() },
  async ({ file, groupId }, call) => {
    // Picks addresses out of any text: spaces, commas, semicolons, quotes and angle brackets end a
    // match, so a name followed by an address in brackets yields the bare address. Without a match
    // the result is null, which is refused below.
    const emails = (await file.text()).match(/[^\s,;"<>]+@[^\s,;"<>]+\.[^\s,;"<>]+/g);
    // The request names the group by id, while requireAdministered looks it up by address.
    const address = call.mailGroups.list().find(({ id }) => id === groupId)?.email ?? '';
    const group = requireAdministered(call, address);
    if (!emails) throw new ServiceRefusal('mailGroup.emptyFile', 'The file lists no addresses.');
    addMembers(call, group, emails);
    return imported();
  },
);

const exportContacts = handler(
  { groupIds: jsonText(z.array(z.string()).min(1)), format: z.enum(['csv', 'vcf']) },
  ({ groupIds, format }, call): ServiceResponse => {
    const access = new ContactAccess(call);
    // A Set compares objects by identity, so a contact filed in two of the chosen folders is
    // written once if both give the same object.
    const contacts = new Set(
      groupIds
        .map((id) => access.requireFolder(id))
        .flatMap(({ book, folderId }) => book.contactsIn(folderId)),
    );
    // Spreadsheet programs need the byte order mark to recognise UTF-8.
    const text = format === 'csv' ? `\uFEFF${writeCsv([...contacts])}` : writeVCards([...contacts]);
    // The length in the headers must count bytes, not characters: “é” is one character but two
    // bytes in UTF-8.
    const body = Buffer.from(text);
    return { headers: fileHeaders(`contacts.${format}`, body.length, false), body };
  },
);

function route(
  context: ServiceContext,
  key: RequestKey,
  handle: (
    parameters: Record<string, unknown>,
    call: Call,
  ) => ServiceResponse | Promise<ServiceResponse>,
): Route {
  // Method and path come from the shared table of endpoints, so the route cannot differ from it.
  const { method, path } = requestEndpoints[key];
  return {
    method,
    path: `/${path}`,
    keys: [key],
    async handle(request) {
      const mailbox = signedInMailbox(context, request);
      if (!mailbox) return envelopes.direct.notSignedIn();
      try {
        // The await matters: without it, a refusal from an asynchronous handler would bypass the
        // catch below.
        return await handle(await request.parameters(), { ...context, mailbox });
      } catch (error) {
        // Only wrong parameters and refusals become answers here; any other error goes on to the
        // caller.
        if (!(error instanceof ZodError || error instanceof ServiceRefusal)) throw error;
        const response =
          error instanceof ZodError
            ? envelopes.direct.wrongParameters(z.prettifyError(error))
            : envelopes.direct.refused(error);
        // A download has no result code, so a refusal must not be saved as the file.
        return method === 'GET' ? { ...response, status: 400 } : response;
      }
    },
  };
}

/** Imports and exports, which carry files and report success with a code of their own. */
export const peopleFiles: ServiceInterface = (context) => [
  route(context, 'ContactsPrepareImport', prepareImport),
  route(context, 'MailGroupImportMailGroupMembers', importMembers),
  route(context, 'ContactsExportContacts', exportContacts),
];

export const contactImportHandlers: Handlers = {
  ContactsImportContacts: handler({ taskId: z.string() }, ({ taskId }, call) => {
    const task = call.mailbox.records.read('contactImport') as ImportTask | undefined;
    // Also refuses when no task is stored, or when the stored one has another id.
    if (task?.id !== taskId) throw new ServiceRefusal('contact.noImport', 'The import has ended.');
    const access = new ContactAccess(call);
    const { book, folderId } = access.requireWritableFolder(task.groupId);
    const batch = task.cards.slice(task.done, task.done + importBatchSize);
    const failedItems: FailedContactImport[] = [];
    for (const card of batch) {
      const { name, email } = card;
      const present = book.findByEmail(email);
      // A card with an address needs a valid one; a card without an address needs at least a name.
      // A failed card is reported and the batch goes on.
      if (email ? !emailAddress.safeParse(email).success : !name) {
        failedItems.push({
          name,
          email,
          message: call.sampleLanguage.say('The email address is not valid.'),
        });
      } else if (present && (task.repeat === 'skip' || !access.findContact(present.id))) {
        // With 'skip', an existing contact stays as it is. With 'overwrite' it does too, if access
        // does not find it by its id.
        failedItems.push({
          name,
          email,
          message: call.sampleLanguage.say('This contact exists already.'),
        });
      } else {
        // An overwritten contact keeps its filing folders and gains the chosen one; the Set
        // prevents listing a folder twice.
        const folderIds = new Set([...(present?.folderIds ?? []), folderId].filter(isFilingFolder));
        // The id of a present contact makes this a replacement; without one the card is put in as
        // new.
        book.put({ ...card, id: present?.id, folderIds: [...folderIds] });
      }
    }
    // The contacts are saved before the progress. If saving throws, done has not moved and the
    // same batch can be tried again.
    access.save();
    const done = task.done + batch.length;
    // After the last batch null takes the task's place, so another call with this id is refused.
    call.mailbox.records.write(
      'contactImport',
      done < task.cards.length ? { ...task, done } : null,
    );
    return { done, failedItems };
  }),
};
