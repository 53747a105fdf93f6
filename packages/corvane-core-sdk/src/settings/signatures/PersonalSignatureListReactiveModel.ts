import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean, SignatureDefaultType } from 'corvane-interface';
import { createControlledLRUCachePromiseFn, ReactiveModel, VersionMutex } from 'corvane-utils';
import type { BaseDeps } from '../../base/baseDeps.ts';
import { malformedResponse } from '../../base/checkResponse.ts';
import type { SettingsEvents } from '../../events/settingsEvents.ts';
import type { BodyText } from '../../mail/compose/body/defaultBody.ts';
import {
  changeSignatureDefaultTypeInList,
  DeafultTypeToItemKeyMap,
  DefaultTypeToRPCTypeMap,
  type PersonalSignatureEntry,
  type SignatureDefaultChange,
  toPersonalSignatureEntries,
} from './signatureEntries.ts';

export interface PersonalSignatureListValue {
  entries?: PersonalSignatureEntry[];
  isLoading?: boolean;
  error?: BasicError;
}

/** The user's own signatures, with a per-account cache of their content. */
export class PersonalSignatureListReactiveModel extends ReactiveModel<PersonalSignatureListValue> {
  private readonly deps: BaseDeps;
  private readonly mutex = new VersionMutex();
  private readonly stopReactive: () => void;
  private readonly contentCache = createControlledLRUCachePromiseFn({
    promiseFn: (id: string) => this.requestContent(id),
    calcCacheKeyFn: (id) => id,
    config: { maxSize: 200, maxAgeMs: 60 * 60 * 1000 },
  });

  constructor(deps: BaseDeps) {
    super({ initValue: {} });
    this.deps = deps;
    this.stopReactive = this.startReactive();
    void this.reload();
  }

  async reload(): Promise<void> {
    const ticket = this.mutex.update();
    this.resetWebmailSignatureCache();
    // The present entries stay: the service reports every change, the user's own included.
    this.setValue({ entries: this.value.entries, isLoading: true });
    const { requestClient, htmlParser } = this.deps;
    const response = await requestClient.request('SettingGeneralGetSignatureExtList', {});
    if (ticket.isExpired()) return;
    if (response.isErr()) {
      this.setValue({ isLoading: false, error: response.value });
      return;
    }
    const entries = toPersonalSignatureEntries(response.value.dataList ?? [], htmlParser);
    this.setValue({ isLoading: false, entries });
  }

  async setPersonalSignatureDefaultType(
    change: SignatureDefaultChange,
  ): Promise<EitherResult<undefined>> {
    const response = await this.deps.requestClient.request('SettingGeneralSetSignatureStatusExt', {
      defaultType: DefaultTypeToRPCTypeMap[change.defaultType],
      signatureId: change.signatureId,
      sourceType: change.sourceType,
      isDefault: change.isEnable ? NumericBoolean.True : NumericBoolean.False,
    });
    if (response.isErr()) return response;
    this.updateEntries((entries) => changeSignatureDefaultTypeInList(entries, change));
    return ok();
  }

  fetchWebMailSignature(id: string): Promise<EitherResult<BodyText>> {
    return this.contentCache.request(id);
  }

  getPallMailSignatureHTMLContent({ id }: { id: string }): EitherResult<string> {
    const { entries, isLoading } = this.value;
    if (!entries && isLoading) {
      const code = GlobalErrCode.SETTINGS_GET_PALLMAIL_SIGNATURE_LIST_NOT_READY;
      return err({ code, reason: 'signature list not loaded' });
    }
    const entry = entries?.find((entry) => entry.id === id && entry.sourceType === 'pallmail');
    if (entry) return ok(entry.contentHTML ?? '');
    const code = GlobalErrCode.SETTINGS_GET_PALLMAIL_SIGNATURE_NOT_EXIST;
    return err({ code, reason: `cannot find pallmail signature with id ${id}` });
  }

  override deactivate(): void {
    this.stopReactive();
  }

  private startReactive(): () => void {
    return this.deps.globalEventBus.subscribe({
      PersonalSignatureItemsRemove: (event) => this.handleSignatureItemsRemove(event),
      PersonalSignatureItemUpdate: (event) => this.handleSignatureItemUpdate(event),
      MailIncrementUpdate: ({ refreshSignatures }) => {
        if (refreshSignatures) void this.reload();
      },
    });
  }

  private handleSignatureItemsRemove({
    removeSignatureIds: ids,
  }: SettingsEvents['PersonalSignatureItemsRemove']): void {
    if (ids.length === 0) return;
    this.updateEntries((entries) =>
      entries.filter(({ id, sourceType }) => sourceType !== 'webmail' || !ids.includes(id)),
    );
  }

  private handleSignatureItemUpdate({
    prevId,
    signatureId,
    ...fields
  }: SettingsEvents['PersonalSignatureItemUpdate']): void {
    this.resetWebmailSignatureCache();
    const saved = { ...fields, id: signatureId, sourceType: 'webmail' } as const;
    // A reload may have listed a new signature before the response to its save arrived.
    const isSaved = ({ id, sourceType }: PersonalSignatureEntry) =>
      sourceType === 'webmail' && (id === prevId || id === signatureId);
    this.updateEntries((entries) => {
      let next = entries.some(isSaved)
        ? entries.map((entry) => (isSaved(entry) ? { ...entry, ...saved } : entry))
        : [...entries, saved];
      for (const defaultType of Object.values(SignatureDefaultType)) {
        if (!saved[DeafultTypeToItemKeyMap[defaultType]]) continue;
        const change = { signatureId, sourceType: saved.sourceType, defaultType, isEnable: true };
        next = changeSignatureDefaultTypeInList(next, change);
      }
      return next;
    });
  }

  private updateEntries(
    update: (entries: PersonalSignatureEntry[]) => PersonalSignatureEntry[],
  ): void {
    const { entries, isLoading } = this.value;
    if (entries) this.setValue({ ...this.value, entries: update(entries) });
    // The running load may have been served before the change.
    if (isLoading) void this.reload();
  }

  private resetWebmailSignatureCache(): void {
    this.contentCache.resetCache();
  }

  private async requestContent(signatureId: string): Promise<EitherResult<BodyText>> {
    const key = 'SettingGeneralGetSignatureExt';
    const response = await this.deps.requestClient.request(key, { signatureId });
    if (response.isErr()) return response;
    const { data } = response.value;
    return data ? ok({ html: data.html, content: data.content }) : malformedResponse(key);
  }
}
