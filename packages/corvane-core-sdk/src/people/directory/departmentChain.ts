import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { createLRUCachePromiseFn } from 'corvane-utils';
import DataLoader from 'dataloader';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { CacheMaxLength, MaxCacheAge } from '../lookupCache.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

/** The departments from the organisation's root down to one department. */
export type DepartmentChain = readonly { id: string; name: string }[];

/** Gathers the lookups of all views into one request. */
export function createEfficientGetDepartmentChainFn({ requestClient }: Deps) {
  const loader = new DataLoader<string, EitherResult<DepartmentChain>>(
    async (ids) => {
      // The loader's cache only merges equal ids that wait for the same batch.
      loader.clearAll();
      const batch = await requestClient.request('DirectoryGetDepartmentsChain', { ids: [...ids] });
      if (batch.isErr()) return ids.map(() => batch);
      const chains = new Map(
        batch.value.departmentsChains?.map(({ id, departments = [] }) => [id, departments]),
      );
      return ids.map((departmentId) => {
        const chain = chains.get(departmentId);
        if (chain) return ok(chain.flatMap(({ id, name }) => (id && name ? { id, name } : [])));
        return err({
          code: GlobalErrCode.PEOPLE_BATCH_GET_DEPARTMENT_CHAIN_NOT_FOUND,
          reason: `batch get departments chain not found department: ${departmentId} , maybe department not exist`,
        });
      });
    },
    { maxBatchSize: 50, batchScheduleFn: (send) => setTimeout(send, 50) },
  );
  return (departmentId: string) => loader.load(departmentId);
}

export function getDepartmentChainFnGenerator(deps: Deps) {
  return createLRUCachePromiseFn({
    promiseFn: createEfficientGetDepartmentChainFn(deps),
    calcCacheKeyFn: (departmentId) => departmentId,
    config: { maxSize: CacheMaxLength, maxAgeMs: MaxCacheAge },
  });
}
