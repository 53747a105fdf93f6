import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** Reads folders and tags when they are needed, without re-rendering on every change. */
export function useGetNavigationData() {
  const { mailSDK } = useCoreSDK();
  return useMemo(() => ({ getNavigationData: () => mailSDK.getNavigationRM().value }), [mailSDK]);
}
