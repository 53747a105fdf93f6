import type { EitherResult } from 'corvane-err-utils';
import type { FolderSyncResponse, ItemsSyncEntry, ItemsSyncResponse } from './records.ts';

export interface CoreApiHttpClient {
  get(path: string, params: { data: string }, signal?: AbortSignal): Promise<EitherResult<unknown>>;
}

/** The core API's synchronisation requests. The sync services validate the responses. */
export class CoreApiRequestClient {
  readonly #httpClient: CoreApiHttpClient;

  constructor(httpClient: CoreApiHttpClient) {
    this.#httpClient = httpClient;
  }

  requestFolders(parameters: { syncKey: string }) {
    return this.#request<FolderSyncResponse>('v1/folders/sync', parameters);
  }

  requestItems<Item>(folders: ItemsSyncEntry[], signal?: AbortSignal) {
    const parameters = { folders, processXss: 1 };
    return this.#request<ItemsSyncResponse<Item>>('v1/items/sync', parameters, signal);
  }

  async #request<Response>(path: string, parameters: object, signal?: AbortSignal) {
    const response = await this.#httpClient.get(path, { data: JSON.stringify(parameters) }, signal);
    return response.applyOnOk((data) => (data ?? {}) as Response);
  }
}
