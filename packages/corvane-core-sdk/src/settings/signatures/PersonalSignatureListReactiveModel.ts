import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean, SignatureDefaultType } from 'corvane-interface';
import { createControlledLRUCachePromiseFn } from 'corvane-utils';
import type { BaseDeps } from '../../base/baseDeps.ts';
import { LoadingModel } from '../../base/LoadingModel.ts';
import type { QueryValue } from '../../base/QueryReactiveModel.ts';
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

interface Signatures {
  /** Absent before the first response. */
  entries?: PersonalSignatureEntry[];
}

export type PersonalSignatureListValue = QueryValue<Signatures>;

/** The user's own signatures, with a per-account cache of their content. */
export class PersonalSignatureListReactiveModel extends LoadingModel<Signatures> {
  readonly #deps: BaseDeps;
  readonly #contentCache = createControlledLRUCachePromiseFn({
    promiseFn: (id: string) => this.#requestContent(id),
    calcCacheKeyFn: (id) => id,
    // A change anywhere loads the list again, which empties the cache.
    config: { maxSize: 200 },
  });

  constructor(deps: BaseDeps) {
    super({ initValue: { isLoading: true } });
    this.#deps = deps;
    this.addCleanup(this.#startReactive());
    this.followFailedWrites();
    void this.load();
  }

  async setPersonalSignatureDefaultType(
    change: SignatureDefaultChange,
  ): Promise<EitherResult<undefined>> {
    const response = await this.#deps.requestClient.request('SettingGeneralSetSignatureStatusExt', {
      defaultType: DefaultTypeToRPCTypeMap[change.defaultType],
      signatureId: change.signatureId,
      sourceType: change.sourceType,
      isDefault: change.isEnable ? NumericBoolean.True : NumericBoolean.False,
    });
    if (response.isErr()) return response;
    this.#updateEntries((entries) => changeSignatureDefaultTypeInList(entries, change));
    return ok();
  }

  fetchWebMailSignature({
    id,
    isCurrent,
  }: {
    id: string;
    isCurrent?: true;
  }): Promise<EitherResult<BodyText>> {
    return isCurrent ? this.#requestContent(id, { isCurrent }) : this.#contentCache.request(id);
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

  protected override async fetch() {
    this.#resetWebmailSignatureCache();
    const { requestClient, htmlParser } = this.#deps;
    const response = await requestClient.request('SettingGeneralGetSignatureExtList', {});
    return response.applyOnOk(({ dataList = [], isKept }) => ({
      entries: toPersonalSignatureEntries(dataList, htmlParser),
      isKept,
    }));
  }

  #startReactive(): () => void {
    return this.#deps.globalEventBus.subscribe({
      PersonalSignatureItemsRemove: (event) => this.#handleSignatureItemsRemove(event),
      PersonalSignatureItemUpdate: (event) => this.#handleSignatureItemUpdate(event),
      MailIncrementUpdate: ({ refreshSignatures }) => {
        if (refreshSignatures) void this.reload();
      },
    });
  }

  #handleSignatureItemsRemove({
    removeSignatureIds: ids,
  }: SettingsEvents['PersonalSignatureItemsRemove']): void {
    if (ids.length === 0) return;
    this.#updateEntries((entries) =>
      entries.filter(({ id, sourceType }) => sourceType !== 'webmail' || !ids.includes(id)),
    );
  }

  #handleSignatureItemUpdate({
    prevId,
    signatureId,
    ...fields
  }: SettingsEvents['PersonalSignatureItemUpdate']): void {
    this.#resetWebmailSignatureCache();
    const saved = { ...fields, id: signatureId, sourceType: 'webmail' } as const;
    // A reload may have listed a new signature before the response to its save arrived.
    const isSaved = ({ id, sourceType }: PersonalSignatureEntry) =>
      sourceType === 'webmail' && (id === prevId || id === signatureId);
    this.#updateEntries((entries) => {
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

  #updateEntries(update: (entries: PersonalSignatureEntry[]) => PersonalSignatureEntry[]): void {
    const { entries } = this.value;
    this.commit(entries ? { entries: update(entries) } : {});
  }

  #resetWebmailSignatureCache(): void {
    this.#contentCache.resetCache();
  }

  async #requestContent(
    signatureId: string,
    currentness: { isCurrent?: true } = {},
  ): Promise<EitherResult<BodyText>> {
    const response = await this.#deps.requestClient.request('SettingGeneralGetSignatureExt', {
      signatureId,
      ...currentness,
    });
    if (response.isErr()) return response;
    const { data, isKept } = response.value;
    // It may have been changed elsewhere, so the next mail asks for it again.
    if (isKept) this.#contentCache.deleteCache(signatureId);
    return ok({ html: data.html, content: data.content });
  }
}
