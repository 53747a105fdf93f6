import type { BasicError, EitherResult } from 'corvane-err-utils';
import { ok } from 'corvane-err-utils';
import { requestEndpoints } from 'corvane-interface';
import {
  convertToEnvironmentRelatedFileType,
  type FailedContactImport,
} from 'corvane-request-routes';
import { ReactiveModel, serializeQuery } from 'corvane-utils';
import { malformedResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';

export interface ContactImportParams {
  /** A .csv or .vcf file. */
  file: File;
  /** The folder that receives the contacts. */
  groupId: string;
  charset?: string;
  /** What happens to a contact whose email address is saved already. */
  repeat?: 'skip' | 'overwrite';
}

export interface ContactImportValue {
  taskResult: {
    phase: 'Preparing' | 'Operating';
    operateTaskResult?: { failedItems: readonly FailedContactImport[] };
  };
  total?: number;
  /** Contacts handled so far, including those that failed. */
  done?: number;
  error?: BasicError;
}

/** A running import. It goes on without listeners, and completes whether or not it succeeds. */
export class ContactImportTaskReactiveModel extends ReactiveModel<ContactImportValue> {
  constructor(deps: SdkDeps, params: ContactImportParams) {
    super({ initValue: { taskResult: { phase: 'Preparing' } } });
    void this.#run(deps, params).then((result) => {
      if (result.isErr()) this.setValue({ ...this.value, error: result.value });
      // The batches before a failure have been imported.
      if (result.isOk() || this.value.done) {
        deps.globalEventBus.emit('ContactsImport', { groupId: params.groupId });
      }
      this.complete();
    });
  }

  deactivate(): void {
    // It subscribes to nothing.
  }

  async #run(
    { requestClient }: SdkDeps,
    { file: chosen, groupId, charset = 'utf-8', repeat = 'skip' }: ContactImportParams,
  ): Promise<EitherResult<undefined>> {
    const file = await convertToEnvironmentRelatedFileType(chosen);
    if (file.isErr()) return file;
    const upload = { file: file.value, groupId, charset, repeat };
    const prepared = await requestClient.request('ContactsPrepareImport', upload);
    if (prepared.isErr()) return prepared;
    const { taskId, total } = prepared.value;
    if (!taskId || total === undefined) return malformedResponse('ContactsPrepareImport');

    let failedItems: readonly FailedContactImport[] = [];
    let done = 0;
    while (true) {
      const taskResult = { phase: 'Operating', operateTaskResult: { failedItems } } as const;
      this.setValue({ taskResult, total, done });
      if (done >= total) return ok();
      const batch = await requestClient.request('ContactsImportContacts', { taskId });
      if (batch.isErr()) return batch;
      if (!(batch.value.done > done)) return malformedResponse('ContactsImportContacts');
      done = batch.value.done;
      failedItems = [...failedItems, ...(batch.value.failedItems ?? [])];
    }
  }
}

export function importContacts(deps: SdkDeps, params: ContactImportParams) {
  return new ContactImportTaskReactiveModel(deps, params);
}

/** The URL for the host's `downloadFile`, which adds the account's token. */
export function getExportContactsUrl(
  { apiOrigin }: SdkDeps,
  { folderIds, format }: { folderIds: readonly string[]; format: 'csv' | 'vcf' },
): string {
  const query = serializeQuery({ groupIds: JSON.stringify(folderIds), format });
  return `${apiOrigin}/${requestEndpoints.ContactsExportContacts.path}?${query}`;
}
