import { type BasicError, type EitherResult, ok } from 'corvane-err-utils';
import { MailItemType } from 'corvane-interface';
import type { ServerTask } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import { isMalformedResponse } from '../../base/checkResponse.ts';
import type { MailTagUpdatePayload } from '../../events/mailEvents.ts';
import type { ServerTaskDeps } from '../../serverTask/ServerTaskListReactiveModel.ts';
import { getRecallMailTask } from '../../serverTask/ServerTaskReactiveModel.ts';
import { updateTagList } from '../mailList/pages/pageProcessors.ts';
import {
  type ConfidentialMailParams,
  getConfidentialMailByPassword,
  getMailDetailAsync,
  type MailDetailParams,
} from './getMailDetailAsync.ts';
import type { MailDetail } from './mailDetailData.ts';
import { type RecallDetail, toRecallDetail } from './recallDetail.ts';

interface StoredMailDetail {
  /** The previous `detail` stays while this is true. */
  isLoading: boolean;
  error?: BasicError;
  detail?: MailDetail;
  recallTaskData?: ServerTask;
}

export interface MailDetailValue extends StoredMailDetail {
  recallDetail?: RecallDetail;
}

/** Lets the mail render before the lists are corrected. */
const announceReadDelayMs = 1000;

export class MailDetailReactiveModel extends ReactiveModel<StoredMailDetail, MailDetailValue> {
  override isDropFromCache = false;
  readonly mailId: string;

  private readonly deps: ServerTaskDeps;
  private readonly params: MailDetailParams;
  private readonly version = new VersionMutex();
  private readonly loadConfidentialMailVersion = new VersionMutex();
  private readonly unsubscribe: () => void;
  private offRecallTaskUpdate: (() => void) | undefined;
  private announceReadTimer: ReturnType<typeof setTimeout> | undefined;
  private latestLoadStart = 0;
  private isDeactivated = false;
  /** What the password of a confidential mail revealed. */
  private openedContent: MailDetail | undefined;

  constructor(deps: ServerTaskDeps, params: MailDetailParams) {
    super({
      initValue: { isLoading: true },
      modelTransformer: (stored) => ({
        ...stored,
        recallDetail: stored.recallTaskData && toRecallDetail(stored.recallTaskData),
      }),
    });
    this.deps = deps;
    this.mailId = params.mailId;
    this.params = params;
    this.unsubscribe = deps.globalEventBus.subscribe({
      MailReadStatusUpdate: ({ mailIds, isRead }) => {
        if (mailIds.includes(this.currentMailId)) this.setField('read', isRead);
      },
      SessionReadStatusUpdate: ({ sessionIds, isRead, isLocalSync }) => {
        if (isLocalSync === false && this.isInSession(sessionIds)) this.setField('read', isRead);
      },
      MailTagUpdate: (event) => this.onTagUpdate(event),
      MailProcessReceipt: (event) => {
        if (event.mailId === this.currentMailId) this.setField('receipt', undefined);
      },
      MailIncrementUpdate: ({ updatedStableIds = [] }) => {
        const { detail } = this.originValue;
        if (detail && updatedStableIds.includes(detail.id)) void this.reload();
      },
      MailDisplayNameShowModeChange: () => {
        if (this.originValue.detail) void this.reload();
      },
    });
    void this.reload();
  }

  get loadStartedAtMs(): number {
    return this.latestLoadStart;
  }

  async reload(): Promise<void> {
    this.latestLoadStart = Date.now();
    if (this.originValue.error || !this.originValue.isLoading)
      this.patch({ isLoading: true, error: undefined });
    const ticket = this.version.update();
    const result = await getMailDetailAsync(this.deps, this.params);
    if (ticket.isExpired()) return;
    if (result.isOk()) return this.updateMailDetailData(result.value);
    const detail = isMalformedResponse(result.value) ? this.originValue.detail : undefined;
    this.patch({ isLoading: false, error: result.value, detail });
  }

  /** Replaces the placeholder of a confidential mail with its content. */
  async decodeByPassword(params: ConfidentialMailParams): Promise<EitherResult<undefined>> {
    const ticket = this.loadConfidentialMailVersion.update();
    const result = await getConfidentialMailByPassword(this.deps, params);
    if (ticket.isExpired()) return ok();
    if (result.isErr()) return result;
    this.openedContent = result.value;
    this.updateMailDetailData(this.originValue.detail ?? { ...result.value, mailId: this.mailId });
    return ok();
  }

  override deactivate(): void {
    this.isDeactivated = true;
    this.unsubscribe();
    this.offRecallTaskUpdate?.();
    clearTimeout(this.announceReadTimer);
  }

  /** Another device may have moved the mail, which gave it a new id. */
  private get currentMailId(): string {
    return this.originValue.detail?.mailId ?? this.mailId;
  }

  private updateMailDetailData(loaded: MailDetail): void {
    // A later change, such as a new tag, must not hide the content again.
    const detail = this.openedContent ? withContent(loaded, this.openedContent) : loaded;
    this.patch({ isLoading: false, error: undefined, detail });
    if (this.isDeactivated) return;
    if (detail.read) this.announceReadLater();
    if (detail.sendStatus !== undefined && !this.offRecallTaskUpdate) this.followRecallTask();
  }

  /** Corrects lists that have not heard that another client read the mail. */
  private announceReadLater(): void {
    clearTimeout(this.announceReadTimer);
    this.announceReadTimer = setTimeout(() => {
      // The user may have marked it unread since.
      if (!this.originValue.detail?.read) return;
      this.deps.globalEventBus.emit('MailReadStatusUpdate', {
        mailIds: [this.currentMailId],
        isRead: true,
      });
    }, announceReadDelayMs);
  }

  private followRecallTask(): void {
    const recallTask = getRecallMailTask(this.deps, { mailId: this.currentMailId });
    this.offRecallTaskUpdate = recallTask.onUpdate(({ task }) =>
      this.patch({ recallTaskData: task }),
    );
    if (recallTask.value.task) this.patch({ recallTaskData: recallTask.value.task });
  }

  private onTagUpdate({ type, ids, tagAdd, tagRemove }: MailTagUpdatePayload): void {
    const { detail } = this.originValue;
    const isAffected =
      type === MailItemType.mail ? ids.includes(this.currentMailId) : this.isInSession(ids);
    if (detail && isAffected)
      this.setField('tagList', updateTagList({ originTagList: detail.tagList, tagAdd, tagRemove }));
  }

  private isInSession(sessionIds: readonly string[]): boolean {
    const sessionId = this.originValue.detail?.sessionId;
    return sessionId !== undefined && sessionIds.includes(sessionId);
  }

  private setField<Field extends keyof MailDetail>(field: Field, value: MailDetail[Field]): void {
    const { detail } = this.originValue;
    if (detail && detail[field] !== value) this.patch({ detail: { ...detail, [field]: value } });
  }

  private patch(changes: Partial<StoredMailDetail>): void {
    this.setValue({ ...this.originValue, ...changes });
  }
}

/** The content comes from the sender's copy, whose folder, tags and other state aren't the user's. */
function withContent(own: MailDetail, content: MailDetail): MailDetail {
  const { id, mailId, sessionId, folderId, read, tagList, status, sendStatus, receipt } = own;
  const state = { id, mailId, sessionId, folderId, read, tagList, status, sendStatus, receipt };
  return { ...content, ...state, clientExtraInfo: own.clientExtraInfo };
}
