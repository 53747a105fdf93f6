/*
 * Decodes the mail tab's route into the values that the page works with. decodeRoute handles the
 * folder, filter and open item separately, so one bad part doesn't discard the others, and also
 * returns a corrected route if something failed. The hook passes that correction to its caller in
 * an effect, after rendering with the defaults.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailItemType, MailListFilterMode, MailNavType } from 'corvane-interface';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { isMailListFilterMode } from '../list/filterModes.ts';
import {
  decodeDetailIdPath,
  decodePathToNavData,
  defaultMailTabState,
  type MailNavData,
  type MailTabState,
} from '../routes/index.ts';

type MailRoute = Pick<MailTabState, 'navInfo' | 'mailListFilterMode' | 'detailInfo'>;

export type RouterInfo = ReturnType<typeof decodeRoute>['routerInfo'];

const inbox: MailNavData = { type: MailNavType.Folder, id: SystemFolderIds.inbox };

const asString = (value: unknown) => (typeof value === 'string' ? value : undefined);

function decodeRoute(route: MailRoute) {
  const nav = decodePathToNavData(route.navInfo);
  const { type: navType, id: navId, mailboxType, accountId } = nav.isOk() ? nav.value : inbox;
  const filter = route.mailListFilterMode;
  const mailListFilterMode = isMailListFilterMode(filter) ? filter : MailListFilterMode.ALL;
  const detail = route.detailInfo === undefined ? undefined : decodeDetailIdPath(route.detailInfo);
  const item = detail?.isOk() ? detail.value : {};
  // Comparing with the known values narrows the decoded type; an unknown one gives undefined.
  const mailItemType = Object.values(MailItemType).find((type) => type === item.type);

  // A missing detailInfo is no error. If just the filter is invalid, the correction changes it to
  // ALL and keeps navInfo and detailInfo as they were.
  const needsCorrection = nav.isErr() || mailListFilterMode !== filter || detail?.isErr();
  const corrected: MailRoute = {
    navInfo: nav.isOk() ? route.navInfo : defaultMailTabState.navInfo,
    mailListFilterMode,
    detailInfo: detail?.isOk() ? route.detailInfo : undefined,
  };
  // An item id counts only with a known type, whereas locateMailId stands on its own.
  return {
    correction: needsCorrection ? corrected : undefined,
    routerInfo: {
      navType,
      navId,
      mailboxType,
      accountId,
      mailListFilterMode,
      mailItemType,
      mailItemId: mailItemType && asString(item.id),
      locateMailId: asString(item.locateMailId),
    },
  };
}

/** What the tab's route shows. Parts that don't decode get their defaults and are reported. */
export function useRouterInfo({
  navInfo,
  mailListFilterMode,
  detailInfo,
  onMailTabStateRevise,
}: MailRoute & { onMailTabStateRevise: (corrected: MailRoute) => void }): RouterInfo {
  // The memo matters for more than speed: a fresh correction object on each render would run the
  // effect below each time.
  const { routerInfo, correction } = useMemo(
    () => decodeRoute({ navInfo, mailListFilterMode, detailInfo }),
    [navInfo, mailListFilterMode, detailInfo],
  );
  // Lets the effect call the latest callback without running again when the callback changes.
  const revise = useEffectEvent(onMailTabStateRevise);
  useEffect(() => {
    if (correction) revise(correction);
  }, [correction]);
  return routerInfo;
}
