/*
 * Gives components the department lookups that fit the account's configuration, and hooks that run
 * a single lookup. If the in-memory tree is needed, an effect takes a shared visitor and releases
 * it on unmount or when the account changes. Until that effect has run, the lookups are absent and
 * the hooks pass undefined to `useLookup`.
 */
import type { DepartmentChain, PeopleSDK } from 'corvane-core-sdk';
import { useEffect, useMemo, useState } from 'react';
import { useCoreSDK, useFeatureSet, useIsOrgDirectoryEnable } from '#web/hooks/index.ts';
import { useLookup } from '../data/useLookup.ts';
import {
  createGatewayDepartmentApi,
  createVisitorDepartmentApi,
  type DepartmentApi,
} from './departmentApi.ts';
import type { DepartmentId } from './departmentId.ts';
import { type DepartmentTreeVisitor, getDepartmentTreeVisitor } from './departmentTreeVisitor.ts';

/** Its functions are absent while the configuration loads, and when the directory is off. */
export function useDepartmentApi(): Partial<DepartmentApi> {
  const { peopleSDK } = useCoreSDK();
  const isDirectoryEnableInConfig = useIsOrgDirectoryEnable();
  const { enableV2DepartmentAPI } = useFeatureSet();
  // The SDK is stored beside its visitor to show which account the visitor belongs to.
  const [held, setHeld] = useState<{ peopleSDK: PeopleSDK; visitor: DepartmentTreeVisitor }>();

  const needsVisitor = isDirectoryEnableInConfig && !enableV2DepartmentAPI;
  useEffect(() => {
    if (!needsVisitor) return;
    const { departmentTreeVisitor: visitor, release } = getDepartmentTreeVisitor(peopleSDK);
    setHeld({ peopleSDK, visitor });
    return release;
  }, [peopleSDK, needsVisitor]);
  // In the first render after an account change the state still holds the old visitor, which must
  // not answer for the new account.
  const visitor = held?.peopleSDK === peopleSDK ? held.visitor : undefined;

  // Both create functions return new closures at each call, so the memo is what keeps the lookups
  // identical between renders.
  return useMemo(() => {
    if (!isDirectoryEnableInConfig) return {};
    if (enableV2DepartmentAPI) return createGatewayDepartmentApi(peopleSDK);
    return visitor ? createVisitorDepartmentApi(visitor, peopleSDK) : {};
  }, [isDirectoryEnableInConfig, enableV2DepartmentAPI, peopleSDK, visitor]);
}

/**
 * One shared array, so that the default chain keeps its identity between renders.
 */
const noChain: DepartmentChain = [];

export function useDepartmentChain(departmentId: DepartmentId | undefined) {
  const { getDepartmentChain } = useDepartmentApi();
  const { data = noChain, ...state } = useLookup(getDepartmentChain, departmentId || undefined);
  return { departmentChain: data, ...state };
}

export function useDepartmentData(departmentId: DepartmentId | undefined) {
  const { getDepartmentInfo } = useDepartmentApi();
  const { isLoading, ...state } = useLookup(getDepartmentInfo, departmentId || undefined);
  // Without a lookup function or an id nothing can be loading, whatever `useLookup` reports.
  return { ...state, isLoading: isLoading && Boolean(getDepartmentInfo && departmentId) };
}
