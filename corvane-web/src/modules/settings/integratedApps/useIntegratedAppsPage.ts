/*
 * Loads the integrated apps for the current account and decides whether the settings menu has
 * their page and what it shows. Loading starts when the feature is enabled and the tab has focus,
 * and it is repeated when the user comes back to the page. The result is kept with the id of its
 * account, so a switch of accounts never shows the former account's content. An error counts as a
 * visible page, which gives the user a place to retry.
 */
import { useReactiveValue } from 'corvane-component';
import type { BasicError, EitherResult } from 'corvane-err-utils';
import type { IntegratedApp } from 'corvane-request-routes';
import { VersionMutex } from 'corvane-utils';
import { createContext, useCallback, useEffect, useRef, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

export const TeamsAppCode = 'MICROSOFT_TEAMS';

export type IntegratedAppsContent =
  { status: 'error'; error: BasicError } | { status: 'ready'; teamsIntegration: IntegratedApp };

export type IntegratedAppsVisibility =
  | { status: 'pending' | 'hidden' }
  | { status: 'visible'; page: IntegratedAppsContent; isLoading: boolean; refresh: () => void };

/** The settings tab loads the apps, because they decide whether its menu has the page. */
export const IntegratedAppsContext = createContext<IntegratedAppsVisibility>({ status: 'hidden' });

/** An app that the organisation has switched off stays until the user has disconnected it. */
export function resolveIntegratedAppsPage(
  list: EitherResult<{ apps?: IntegratedApp[] }>,
): IntegratedAppsContent | undefined {
  if (list.isErr()) return { status: 'error', error: list.value };
  const teams = list.value.apps?.find(({ app }) => app.appCode === TeamsAppCode);
  if (!teams) return undefined;
  const isShown =
    teams.availability === 'AVAILABLE' ||
    ['CONNECTED', 'RECONNECT_REQUIRED'].includes(teams.connectionStatus);
  return isShown ? { status: 'ready', teamsIntegration: teams } : undefined;
}

export function useIntegratedAppsFeature() {
  const { features, isLoading } = useReactiveValue(
    useCoreSDK().globalConfigSDK.getFeaturesRM(),
  ).value;
  // The flag is a string, so it is compared with 'true'. A flag that is already set counts at
  // once, even while the features are still loading.
  if (features.enableIntegratedApps === 'true') return 'enabled';
  return isLoading ? 'loading' : 'disabled';
}

type Resource = { accountId: string; isLoading: boolean; page?: IntegratedAppsContent };

export function useIntegratedAppsPage({
  featureState,
  isFocused,
  isPageSelected,
}: {
  featureState: 'enabled' | 'loading' | 'disabled';
  isFocused: boolean;
  isPageSelected: boolean;
}): IntegratedAppsVisibility {
  const { accountId, requestClient } = useCoreSDK();
  const isEnabled = featureState === 'enabled';
  const isActive = isEnabled && isFocused;
  const [resource, setResource] = useState<Resource>();
  // The state initializer creates the mutex once, so all loads of this hook share it.
  const [loads] = useState(() => new VersionMutex());
  // Tells the first opening of the page from a return to it. It is a ref because a change must not
  // cause a render.
  const visit = useRef<'unopened' | 'open' | 'left'>('unopened');

  const load = useCallback(
    async ({ keepsContent }: { keepsContent: boolean }) => {
      const ticket = loads.update();
      // The account id is written when the load begins, not just when it ends. A refresh keeps the
      // page on screen with isLoading set; a first load drops it.
      setResource((last) => ({
        accountId,
        isLoading: true,
        page: keepsContent ? last?.page : undefined,
      }));
      const list = await requestClient.request('ListMemberIntegratedApps', {});
      // An answer whose ticket has expired in the meantime is dropped, so it can't replace the
      // state of a newer load.
      if (ticket.isExpired()) return;
      setResource({ accountId, isLoading: false, page: resolveIntegratedAppsPage(list) });
    },
    [accountId, requestClient, loads],
  );

  // This effect must stay above the next one. On activation it loads and resets the visit to
  // unopened; the next effect then sees no return and does not load a second time. A new account
  // changes load and therefore starts over here as well.
  useEffect(() => {
    visit.current = 'unopened';
    if (isActive) void load({ keepsContent: false });
  }, [isActive, load]);

  // Opening the page marks the visit open, leaving it marks it left, and coming back loads again
  // with the old content kept. The status may have changed in between.
  useEffect(() => {
    if (!isActive) return;
    if (isPageSelected) {
      if (visit.current === 'left') void load({ keepsContent: true });
      visit.current = 'open';
    } else if (visit.current === 'open') visit.current = 'left';
  }, [isActive, isPageSelected, load]);

  // A resource of another account counts as not loaded. isLoading defaults to true for the render
  // before the first load has written its state.
  const { page, isLoading = true } = isEnabled && resource?.accountId === accountId ? resource : {};
  if (page)
    return { status: 'visible', page, isLoading, refresh: () => void load({ keepsContent: true }) };
  // Without a page, an enabled feature is pending until its load ends and hidden after that: a
  // finished list without Teams gives isLoading false and so hidden. A disabled feature is hidden
  // although isLoading has its default of true.
  return { status: featureState === 'loading' || (isEnabled && isLoading) ? 'pending' : 'hidden' };
}
