/*
 * Turns core API mails into list items and full mail records, and adds avatars and encryption
 * flags to records that already have the web-mail server's shape. A full record starts from the
 * list item of the same mail and then adds the body, recipients, attachments and calendar, so a
 * change to the list conversion reaches opened mails too. What depends on the account comes from
 * the context given to the constructor, which is the only state. The methods return new objects
 * and leave their input as it is. Conversations without a sender give an error result instead of
 * an exception.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiAttachment, CoreApiMail, CoreApiRecipient } from 'corvane-incremental-sync';
import type {
  AttachmentEntry,
  IMailData,
  IUserProfile,
  MailListItem,
  SessionDetail,
  SessionListItem,
} from 'corvane-request-routes';
import { toHonestFileName } from 'corvane-spec';
import type { TFunction } from 'i18next';
import { z } from 'zod';
import { buildSignedAttachmentUri } from '../attachment/attachmentSignature.ts';
import { buildAttachmentUrl } from '../attachment/buildAttachmentUrl.ts';
import {
  attachmentCryptoKeyHeader,
  confidentialIdentityHeader,
  isMailBodySmimeEncrypted,
} from '../mailCache/index.ts';
import { resolveCorvaneSpecialParams } from './actionMailBodies.ts';
import { convertCalendar, convertToTimingSendTime } from './convertCalendar.ts';
import {
  calculateMailForwardRepliedStatus,
  getMailFrom,
  getSendStatus,
  getStableId,
  getTagList,
  hasAttachments,
  isHighPriority,
  readSmimeCheck,
  transformRcp,
} from './mailFields.ts';
import {
  removeRemoteResources,
  replaceMailBodyCidSrcToEmbeddedAttachmentUri,
} from './rewriteImageSources.ts';

/**
 * Lists and opened mails ask for avatars in this one size.
 */
const avatarSize = 300;

/**
 * A single entry without a text address makes the whole list fail to parse, and the mail then
 * counts as one that asks for no receipt.
 */
const receiptList = z.array(z.object({ alias: z.string().optional(), address: z.string() }));
const timingSend = z.object({ dateTime: z.union([z.number(), z.string()]), timezone: z.string() });

/**
 * Keyed by the key id that an attachment carries in its own header.
 */
type AttachmentKeyMap = ReadonlyMap<string, { key: string }>;

export interface MailConversionContext {
  accountId: string;
  /** The email address that owns the account's mail. */
  owner: string;
  /**
   * Used for the URLs of `resolveAttachmentDownloadUrl` only. The `downloadUrl` of an attachment
   * entry is built without it.
   */
  streamUrlBase: string;
  /** Whether an address is the account's own or one of its aliases. */
  ownsEmail(email: string): boolean;
  /** Whether the mail service itself writes from an address. */
  isSystemSender(email: string): boolean;
  getAvatarUri(avatar: { address: string; size: number }): string;
  t: TFunction;
  /** Only editions with end-to-end encryption have it. */
  getAttachmentKeyMap?(mail: CoreApiMail): Promise<AttachmentKeyMap | undefined>;
}

/** Converts core API mail into the web-mail server's records, which the pages are written against. */
export class CoreApiMailUtils {
  readonly #context: MailConversionContext;

  constructor(context: MailConversionContext) {
    this.#context = context;
  }

  convertCoreApiMailToListItem(mail: CoreApiMail): MailListItem {
    const { itemId: mailId, sessionId, folderId, read, subject = '', summary = '' } = mail;
    // The schedule is read only when the flag is the text '1'. Missing or malformed data parses to
    // undefined, so such a mail still gets its list item, just without a send time.
    const timing =
      mail.isTimingSend === '1' ? timingSend.safeParse(mail.extData?.timingSend).data : undefined;
    return {
      mailId,
      sessionId,
      folderId,
      read,
      subject,
      summary,
      id: getStableId(mail),
      tagList: getTagList(mail),
      status: calculateMailForwardRepliedStatus(mail),
      from: this.#withAvatar(transformRcp(mail.from)),
      to: toProfiles(mail.to),
      timestamp: mail.date,
      hasAttach: hasAttachments(mail),
      highPriority: isHighPriority(mail),
      sendStatus: getSendStatus(mail),
      clientExtraInfo: { ...mail.extendHeaders, sentByMe: this.#isSentByMe(mail) },
      endToEndEncrypted: isMailBodySmimeEncrypted(mail.extData),
      confidentialityForSave: mail.confidentialityForSave,
      calendar: mail.calendar && { method: mail.calendar.method },
      timingSendTime: timing && convertToTimingSendTime(timing),
    };
  }

  /**
   * Asynchronous only because attachment keys may have to be looked up. The list item is spread
   * first, so the fields written after it win where names coincide.
   */
  async convertCoreApiMailToMailData(
    mail: CoreApiMail,
    { includeAttachmentEncryptKey = false } = {},
  ): Promise<IMailData> {
    const attachments = mail.attachList ?? [];
    // Keys are looked up only when the caller asks for them and at least one attachment names a
    // key. In other cases, or when the context has no lookup, each `encryptKey` stays undefined.
    const needsKeys = attachments.some(({ extHeaders }) => extHeaders?.[attachmentCryptoKeyHeader]);
    const keys =
      includeAttachmentEncryptKey && needsKeys
        ? await this.#context.getAttachmentKeyMap?.(mail)
        : undefined;
    // Only the first address counts. With one present, a received mail gets both `receipt` and
    // `requireReceipt`, while a mail the user sent gets `requireReceipt` alone.
    const [receiptTo] = receiptList.safeParse(mail.extData?.receipt_list).data ?? [];
    const isSentByMe = this.#isSentByMe(mail);
    return {
      ...this.convertCoreApiMailToListItem(mail),
      ...this.#resolveBody(mail),
      owner: this.#context.owner,
      sender: mail.sender && transformRcp(mail.sender),
      mailFrom: getMailFrom(mail),
      replyto: mail.replyTos && toProfiles(mail.replyTos),
      cc: toProfiles(mail.cc),
      bcc: toProfiles(mail.bcc),
      separatedSend: mail.separatedSend,
      messageId: mail.messageId,
      attachList: attachments.map((attachment) => this.#toAttachmentEntry(mail, attachment, keys)),
      calendar: mail.calendar && convertCalendar(mail.calendar),
      smime: readSmimeCheck(mail),
      receipt: receiptTo && !isSentByMe ? { to: transformRcp(receiptTo) } : undefined,
      requireReceipt: receiptTo ? true : undefined,
    };
  }

  /** Adds what the desktop shows to a list that came from the web-mail server. */
  convertWebMailServerMailList(
    items: (MailListItem & { extData?: Record<string, unknown> })[],
  ): MailListItem[] {
    // The flag is worked out from `extData` and replaces any value that came with the item. An
    // item without `extData` gets false.
    return items.map((item) => ({
      ...this.#withSenderAvatar(item),
      endToEndEncrypted: isMailBodySmimeEncrypted(item.extData),
    }));
  }

  /**
   * One item without a sender fails the whole list, and the items converted before it are not
   * returned. An empty list succeeds.
   */
  convertSessionList(items: SessionListItem[]): EitherResult<SessionListItem[]> {
    const converted: SessionListItem[] = [];
    for (const item of items) {
      const [sender] = item.from;
      if (!sender) {
        return err({
          code: GlobalErrCode.DESKTOP_SESSION_LIST_SENDER_MISSING,
          reason: 'session.find: session list item has empty from (missing sender email)',
        });
      }
      // The avatar belongs to the first sender. If the item already has an `avatarRcp`, its other
      // fields are kept and only `avatarAddr` is replaced.
      const { avatarAddr } = this.#withAvatar(sender);
      const avatarRcp = { ...(item.clientExtraInfo.avatarRcp ?? sender), avatarAddr };
      converted.push({ ...item, clientExtraInfo: { ...item.clientExtraInfo, avatarRcp } });
    }
    return ok(converted);
  }

  convertSessionDetail(session: SessionDetail): EitherResult<SessionDetail> {
    // Checked for the whole conversation before any mail is converted, so the empty-address
    // fallback in `#withSenderAvatar` is not reached from here.
    if (session.mailList.some(({ from }) => !from)) {
      return err({
        code: GlobalErrCode.DESKTOP_SESSION_DETAIL_SENDER_MISSING,
        reason:
          'findOneBySessionId: a mail of the conversation has no sender, possibly because its address is not ASCII',
      });
    }
    return ok({
      ...session,
      mailList: session.mailList.map((mail) => this.#withSenderAvatar(mail)),
    });
  }

  /** The attachment's URL at the stream server. It contains the access token: never log it. */
  resolveAttachmentDownloadUrl(download: {
    accessToken: string;
    attachment: Pick<CoreApiAttachment, 'id' | 'name'>;
    mailId: string;
    confidentialIdentity?: string;
  }): string {
    // The token, the mail id and the optional identity are passed on under their own names. The
    // attachment is taken apart because the URL builder expects its id and name as separate
    // fields.
    const { attachment, ...rest } = download;
    return buildAttachmentUrl({
      ...rest,
      streamPath: this.#context.streamUrlBase,
      attachmentId: attachment.id,
      attachmentName: attachment.name,
    });
  }

  /**
   * Tries three sources in order: the generated text of an action mail, then the plain text if
   * there is no HTML, then the HTML with its image sources rewritten. `html` tells the page how to
   * treat `body`.
   */
  #resolveBody(mail: CoreApiMail): Pick<IMailData, 'body' | 'html'> {
    const { accountId, isSystemSender, t } = this.#context;
    // Anyone can write the header.
    const actionBody = isSystemSender(mail.from.address)
      ? resolveCorvaneSpecialParams(mail.extendHeaders, t)
      : undefined;
    // Undefined means that the mail is no action mail, has an unknown type or can't be decoded.
    // Its ordinary body is then shown.
    if (actionBody !== undefined) return { body: actionBody, html: true };
    // Empty HTML is handled like missing HTML. A `bodyPlain` of 'Hi' gives 'Hi' with `html` false.
    // If the plain text is empty or missing too, `html` follows the mail's own flag.
    if (!mail.bodyHTML)
      return { body: mail.bodyPlain ?? mail.bodyHTML, html: !mail.bodyPlain && mail.html === true };
    // The body refers to embedded images by content id, so a resource without one can't be matched
    // and is dropped.
    const resourceList = (mail.resourceList ?? []).flatMap(({ id, name, contentId }) =>
      contentId ? { contentId, attachmentId: id, attachmentName: name } : [],
    );
    // Spam goes through the removal before the embedded images get their new URIs. In the reverse
    // order, the removal would also run over those URIs.
    const isSpam = mail.folderId === SystemFolderIds.spam;
    const body = isSpam ? removeRemoteResources(mail.bodyHTML) : mail.bodyHTML;
    const images = { body, resourceList, accountId, mailId: mail.itemId };
    return { body: replaceMailBodyCidSrcToEmbeddedAttachmentUri(images), html: true };
  }

  #toAttachmentEntry(
    mail: CoreApiMail,
    { id: attachmentId, name: receivedName, size, extHeaders }: CoreApiAttachment,
    keys: AttachmentKeyMap | undefined,
  ): AttachmentEntry {
    const { accountId, owner } = this.#context;
    const mailId = mail.itemId;
    // `fileName` and the signed URI both take this name instead of the received one, so the two
    // agree.
    const name = toHonestFileName(receivedName);
    // An attachment without a key id, or with an id that the map lacks, gets an undefined
    // `encryptKey`.
    const keyId = extHeaders?.[attachmentCryptoKeyHeader];
    const entry = {
      attachmentId,
      size,
      owner,
      fileName: name,
      objectId: mailId,
      objectType: 'mail',
      tempUrl: '',
      contentId: '',
      encryptKey: keyId === undefined ? undefined : keys?.get(keyId)?.key,
      downloadUrl: buildSignedAttachmentUri({ mailId, accountId, attachmentId, name }),
    };
    if (mail.extendHeaders?.[confidentialIdentityHeader] === undefined) return entry;

    // A received confidential mail's files stay in the sender's mailbox.
    const clientExtraInfo = {
      icon: '',
      iconClass: '',
      smallIconClass: '',
      fileType: '',
      displaySize: '',
      confidentialityDelegate: { mailId, owner },
    };
    // Missing values become empty strings. They don't fall back to the received mail's id and
    // owner.
    const { confidentialOwnerMailId = '', confidentialOwner = '' } = mail;
    // Overrides `objectId` and `owner` of the common entry, so it must be spread first. The
    // received mail's id and the account's owner remain in `confidentialityDelegate`, and
    // `downloadUrl` still refers to the received mail.
    return {
      ...entry,
      objectId: confidentialOwnerMailId,
      owner: confidentialOwner,
      clientExtraInfo,
    };
  }

  /**
   * In the sent and draft folders a mail counts as the user's own whatever its sender address. In
   * other folders the address decides, so a mail to oneself is recognised in the inbox too.
   */
  #isSentByMe({ folderId, from }: CoreApiMail): boolean {
    const isOwnFolder =
      folderId === SystemFolderIds.sentitems || folderId === SystemFolderIds.draft;
    return isOwnFolder || this.#context.ownsEmail(from.address);
  }

  #withSenderAvatar<Mail extends MailListItem | IMailData>(mail: Mail): Mail {
    // Drops the server's `avatarRcp`, so the avatar set on `from` is the one that remains.
    // `clientExtraInfo` becomes an object even if the mail had none.
    const { avatarRcp: _avatarRcp, ...clientExtraInfo } = mail.clientExtraInfo ?? {};
    return {
      ...mail,
      clientExtraInfo,
      from: this.#withAvatar(mail.from ?? transformRcp({ address: '' })),
    };
  }

  /**
   * Works on a copy and replaces an `avatarAddr` that the profile already had.
   */
  #withAvatar(profile: IUserProfile): IUserProfile {
    const avatarAddr = this.#context.getAvatarUri({ address: profile.email, size: avatarSize });
    return { ...profile, avatarAddr };
  }
}

/**
 * A missing list becomes an empty one, so `to`, `cc` and `bcc` are arrays in the result. `replyto`
 * can be undefined because its caller checks first.
 */
function toProfiles(recipients: CoreApiRecipient[] = []): IUserProfile[] {
  return recipients.map(transformRcp);
}
