import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { Person } from 'corvane-spec';
import { ReactiveModel } from 'corvane-utils';
import type { ComposeAttachment } from './attachments/attachmentView.ts';
import type { AttachmentPayload } from './attachments/mailAttachment.ts';
import { getUnsavedChangesHelper } from './getUnsavedChangesHelper.ts';
import { createEmptyMailData, MailContentReactiveModel } from './MailContentReactiveModel.ts';
import type { SenderOption } from './recipients/senders.ts';
import {
  type ComposeMailData,
  ComposeMailModelSendMailStatus,
  type ConfidentialMailConfig,
  type SmimeSendMailConfig,
} from './sendMailData.ts';

type RecipientLists = Pick<ComposeMailData, 'toRecipients' | 'ccRecipients' | 'bccRecipients'>;

export interface ComposeMailValue {
  mailData: ComposeMailData;
  /** The lists into which something is being typed, as they would be if it were entered now. */
  unfinishedRecipients: Partial<RecipientLists>;
  attachments: ComposeAttachment[];
  /** The attachments as they would be sent now. */
  attachmentsPayload: AttachmentPayload[];
  sendMailStatus: ComposeMailModelSendMailStatus;
  /** True once `init` has filled in the starting content. */
  isDefaultContentReady: boolean;
  draftInfo: { lastSavedTime?: number; draftMailId?: string };
  /** True while `resolveDraftAttachmentInfo` saves the draft. For display only. */
  isSavingDraft: boolean;
  senderOptions: SenderOption[];
  /** Why the last local backup failed. */
  localDraftError?: BasicError;
}

export type SetFieldResult = EitherResult<undefined, BasicError & { fields?: string[] }>;

/** The value and the field setters of a compose. Setters fail once the mail is being sent. */
export abstract class ComposeFieldsModel extends ReactiveModel<ComposeMailValue> {
  /** A compose may pass between windows, so it lives until `dispose`, with or without listeners. */
  override isDropFromCache = false;

  protected readonly content = new MailContentReactiveModel();
  protected readonly unsavedChangesHelper = getUnsavedChangesHelper();
  protected readonly deferedCleanups: (() => void)[] = [];
  readonly #didUpdateBodyHooks = new Set<(content: string) => void>();

  constructor() {
    super({
      initValue: {
        mailData: createEmptyMailData(),
        unfinishedRecipients: {},
        attachments: [],
        attachmentsPayload: [],
        sendMailStatus: ComposeMailModelSendMailStatus.Ready,
        isDefaultContentReady: false,
        draftInfo: {},
        isSavingDraft: false,
        senderOptions: [],
      },
    });
    this.deferedCleanups.push(this.content.onUpdate(({ mailData }) => this.update({ mailData })));
  }

  hasUnsavedChanges(): boolean {
    return this.unsavedChangesHelper.hasUnsavedChanges();
  }

  checkSetMailFieldStatus(field: string): SetFieldResult {
    const { Sending, Done } = ComposeMailModelSendMailStatus;
    const status = this.value.sendMailStatus;
    if (status !== Sending && status !== Done) return ok();
    return err({
      code: GlobalErrCode.MAIL_COMPOSE_SET_MAIL_CONTENT_AFTER_SEND,
      reason: 'Cannot set mail content when mail has been sent',
      fields: [field],
    });
  }

  setFrom(from: Person) {
    return this.#setField('from', from);
  }

  setReplyTo(replyTo: Person[] | undefined) {
    return this.#setField('replyTo', replyTo);
  }

  setTo(recipients: Person[]) {
    return this.#setField('toRecipients', recipients);
  }

  setCc(recipients: Person[]) {
    return this.#setField('ccRecipients', recipients);
  }

  setBcc(recipients: Person[]) {
    return this.edit('bccRecipients', () => this.content.setBcc(recipients));
  }

  /** Drafts keep what is being typed, so that a crash doesn't lose it. A send leaves it out. */
  setUnfinishedRecipients(
    field: keyof RecipientLists,
    recipients: Person[] | undefined,
  ): SetFieldResult {
    const { [field]: last, ...others } = this.value.unfinishedRecipients;
    if (!last && !recipients) return ok();
    return this.edit(field, () =>
      this.update({
        unfinishedRecipients: recipients ? { ...others, [field]: recipients } : others,
      }),
    );
  }

  enterUnfinishedRecipients(): void {
    const { toRecipients, ccRecipients, bccRecipients } = this.value.unfinishedRecipients;
    if (!toRecipients && !ccRecipients && !bccRecipients) return;
    this.update({ unfinishedRecipients: {} });
    if (toRecipients) this.setTo(toRecipients);
    if (ccRecipients) this.setCc(ccRecipients);
    if (bccRecipients) this.setBcc(bccRecipients);
  }

  /** The fields as a draft keeps them. */
  getDraftMailData(): ComposeMailData {
    return { ...this.value.mailData, ...this.value.unfinishedRecipients };
  }

  setSubject(subject: string) {
    return this.#setField('subject', subject);
  }

  setSaveToSendFolder(isEnabled: boolean) {
    return this.#setField('saveToSendFolder', isEnabled);
  }

  setSeparatedSend(isEnabled: boolean) {
    return this.#setField('separatedSend', isEnabled);
  }

  setHighPriority(isEnabled: boolean) {
    return this.#setField('highPriority', isEnabled);
  }

  setRequireReceipt(isEnabled: boolean) {
    return this.#setField('requireReceipt', isEnabled);
  }

  setSendToIM(isEnabled: boolean) {
    return this.#setField('sendToIM', isEnabled);
  }

  setSmimeChoice(choice: SmimeSendMailConfig) {
    return this.#setField('smimeChoice', choice);
  }

  setCalendar(calendar: ComposeMailData['calendar']) {
    return this.#setField('calendar', calendar);
  }

  setReference(reference: unknown) {
    return this.#setField('reference', reference);
  }

  setConfidentialMailConfig(config: ConfidentialMailConfig | undefined) {
    return this.edit('confidentialMailConfig', () =>
      this.content.setConfidentialMailConfig(config),
    );
  }

  /** Ignores an unchanged body, so that an editor can write its content before every save. */
  setBodyContent(content: string): SetFieldResult {
    if (content === this.value.mailData.body.content) {
      return this.checkSetMailFieldStatus('bodyContent');
    }
    return this.edit('bodyContent', () => {
      this.content.setBodyContent(content);
      for (const listener of this.#didUpdateBodyHooks) listener(content);
    });
  }

  /** Calls the listener with each body that `setBodyContent` sets. Returns an unsubscribe function. */
  onDidUpdateBody(listener: (content: string) => void): () => void {
    this.#didUpdateBodyHooks.add(listener);
    return () => this.#didUpdateBodyHooks.delete(listener);
  }

  protected edit(field: string, apply: () => void): SetFieldResult {
    const status = this.checkSetMailFieldStatus(field);
    if (status.isErr()) return status;
    this.unsavedChangesHelper.markChanged();
    apply();
    return ok();
  }

  protected update(changes: Partial<ComposeMailValue>): void {
    this.setValue({ ...this.value, ...changes });
  }

  #setField<Field extends keyof ComposeMailData>(field: Field, value: ComposeMailData[Field]) {
    return this.edit(field, () => this.content.setFields({ [field]: value }));
  }
}
