/*
 * Gives a client the folders, tags and mail that its local copy needs, and the details of single
 * mails. Each route names only a schema and a function that produces the data; handleCoreRequest
 * does the rest, from sign-in and parsing to the common reply envelope. A list request may mix
 * kinds: lists with the tag folder type go to syncTags, all others to syncMails, and the results
 * keep the order of the request.
 */
import { ZodError, z } from 'zod';
import type { Handler } from '../http/Router.ts';
import { json } from '../http/ServiceResponse.ts';
import { FolderType } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { syncFolders, syncMails, syncTags } from '../sync/synchronise.ts';
import { toCoreMail } from '../wire/coreApiRecords.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

const syncKey = z.string().default('');

/** One list to synchronise: the tags by their folder type, or the mail of one folder. */
const syncedList = z.object({
  folderId: z.string().default(''),
  folderType: z.number().optional(),
  syncKey,
  windowSize: z.number().int().min(1).max(500).default(25),
  /** Requests mail older than this one in place of changes. */
  oldestItemId: z.string().optional(),
});

/** The core API: what keeps a client's own copy of the mailbox current. */
export const coreApi: ServiceInterface = (context) => [
  {
    method: 'GET',
    path: '/v1/folders/sync',
    handle: handleCoreRequest(context, z.object({ syncKey }), (mailbox, requested) =>
      syncFolders(mailbox, requested.syncKey),
    ),
  },
  {
    method: 'GET',
    path: '/v1/items/sync',
    handle: handleCoreRequest(
      context,
      z.object({ folders: z.array(syncedList) }),
      (mailbox, requested) => ({
        folders: requested.folders.map((list) =>
          list.folderType === FolderType.Tag
            ? syncTags(mailbox, list.syncKey)
            : syncMails(mailbox, list),
        ),
      }),
    ),
  },
  {
    method: 'GET',
    path: '/v1/mail/detail',
    handle: handleCoreRequest(
      context,
      z.object({ itemId: z.string() }),
      ({ mails }, { itemId }) => {
        // An unknown id makes this function return undefined, which handleCoreRequest turns into a
        // 404.
        const mail = mails.findLatest(itemId);
        return mail && toCoreMail(mail, mails.bodyOf(mail));
      },
    ),
  },
];

/** Handles a core API request, whose parameters travel as JSON text in `data`. */
function handleCoreRequest<Schema extends z.ZodType>(
  context: ServiceContext,
  schema: Schema,
  give: (mailbox: Mailbox, requested: z.output<Schema>) => object | undefined,
): Handler {
  // The code goes out twice, as the HTTP status and inside the body, so the two can't differ.
  const refuse = (resultCode: number, resultMsg: string) =>
    json({ resultCode, resultMsg }, resultCode);
  return (request) => {
    const mailbox = signedInMailbox(context, request);
    // Sign-in comes before parsing, so a caller without a valid token learns nothing about its
    // parameters.
    if (!mailbox) return refuse(401, 'Please sign in again.');
    try {
      // A missing data parameter counts as an empty object, and the schema decides: the folder
      // route fills in its default sync key, while the other two answer 400 because folders or
      // itemId is required.
      const requested = schema.parse(JSON.parse(request.url.searchParams.get('data') ?? '{}'));
      const data = give(mailbox, requested);
      return data ? json({ resultCode: 200, data }) : refuse(404, 'There is no such mail.');
    } catch (error) {
      if (error instanceof ZodError) return refuse(400, z.prettifyError(error));
      if (error instanceof SyntaxError) return refuse(400, 'The parameter data is not JSON.');
      // Anything but a parameter problem goes on to the request listener, which logs it and
      // answers 500.
      throw error;
    }
  };
}
