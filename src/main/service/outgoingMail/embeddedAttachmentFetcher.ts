/*
 * Turns references to images in existing mails into resource entries for an outgoing mail. The
 * process-wide fetcher groups the references by account, passes each group to that account's
 * fetcher and merges the maps that come back. An account's fetcher first loads the mails concerned
 * and then looks up each attachment in them. The first failure ends the whole call with its error,
 * so a caller gets no partial map.
 */
import { randomUUID } from 'node:crypto';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { AttachmentEntry } from 'corvane-request-routes';
import type { AttachmentUriReference } from '#common/customProtocol/index.ts';

/** An image in an outgoing body that shows an inline resource of an existing mail. */
export type EmbeddedReference = Omit<AttachmentUriReference, 'name'>;

export interface EmbeddedResource {
  /** The image's new source: a `cid:` link to `resource`, or else a data URI. */
  src: string;
  /**
   * Absent when `src` is a data URI, as the image then travels within the body.
   */
  resource?: Omit<AttachmentEntry, 'owner'>;
}

/** Resolves references to the resource entries of the outgoing mail, by `getResourceKey`. */
export type EmbeddedResourceFetcher = (
  references: EmbeddedReference[],
) => Promise<EitherResult<Map<string, EmbeddedResource>>>;

type MailResources = Pick<CoreApiMail, 'itemId' | 'resourceList'>;

/**
 * JSON keeps the parts apart: plain joining would give 'a' with 'bc' the same key as 'ab' with
 * 'c'. The account is part of the key, so merged maps of several accounts don't overwrite each
 * other.
 */
export function getResourceKey({ accountId, mailId, attachmentId }: EmbeddedReference): string {
  return JSON.stringify([accountId, mailId, attachmentId]);
}

/** Nothing is downloaded: each entry names the mail from which the service copies the resource. */
export function createCoreApiEmbeddedAttachmentFetcher({
  getMailData,
}: {
  getMailData(mailId: string): Promise<EitherResult<MailResources | undefined>>;
}): EmbeddedResourceFetcher {
  return async (references) => {
    const mails = new Map<string, MailResources>();
    // The set makes several images of one mail cost a single lookup.
    for (const mailId of new Set(references.map((reference) => reference.mailId))) {
      const mail = await getMailData(mailId);
      if (mail.isErr()) return mail;
      // A successful lookup can still yield no mail, which has to stop the sending rather than
      // lose the image.
      if (!mail.value) {
        const reason = `mail not found for mailId: ${mailId}`;
        return err({ code: GlobalErrCode.ATTACHMENT_EMBEDDED_MAIL_NOT_FOUND, reason });
      }
      mails.set(mailId, mail.value);
    }

    const resources = new Map<string, EmbeddedResource>();
    for (const reference of references) {
      const { mailId, attachmentId } = reference;
      const mail = mails.get(mailId);
      const found = mail?.resourceList?.find(({ id }) => id === attachmentId);
      if (!mail || !found) {
        const reason = `resource not found for attachmentId: ${attachmentId} in mail: ${mailId}`;
        return err({ code: GlobalErrCode.ATTACHMENT_EMBEDDED_RESOURCE_NOT_FOUND, reason });
      }
      const contentId = randomUUID();
      // A repeated reference overwrites its entry, so one resource with the last content id
      // remains. Sources must therefore be read from the finished map. `objectId` takes the id
      // from the loaded mail, which may differ from the one in the reference.
      resources.set(getResourceKey(reference), {
        src: `cid:${contentId}`,
        resource: {
          contentId,
          attachmentId,
          fileName: found.name,
          size: found.size,
          objectType: 'mail',
          objectId: mail.itemId,
          clientId: randomUUID(),
        },
      });
    }
    return ok(resources);
  };
}

/** Hands each reference to the account that owns its mail. */
export function createProcessWideEmbeddedResourceFetcher(
  getFetcher: (accountId: string) => Promise<EitherResult<EmbeddedResourceFetcher>>,
): EmbeddedResourceFetcher {
  return async (references) => {
    const resources = new Map<string, EmbeddedResource>();
    for (const [accountId, owned] of Map.groupBy(references, (each) => each.accountId)) {
      // Grouping collects references without an account under undefined, and no fetcher could be
      // chosen for them.
      if (accountId === undefined) {
        const reason = 'an embedded resource names no account';
        return err({ code: GlobalErrCode.ATTACHMENT_EMBEDDED_ACCOUNT_ID_MISSING, reason });
      }
      const fetcher = await getFetcher(accountId);
      const fetched = fetcher.isErr() ? fetcher : await fetcher.value(owned);
      if (fetched.isErr()) return fetched;
      // The keys already include the account, so the entries are copied as they are.
      for (const [key, resource] of fetched.value) resources.set(key, resource);
    }
    return ok(resources);
  };
}
