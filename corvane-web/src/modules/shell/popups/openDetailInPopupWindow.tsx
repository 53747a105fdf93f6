import { type ComponentProps, lazy } from 'react';
import {
  loadPopupDetail,
  type StandaloneMailTabProps,
  standaloneMailTabConfig,
} from '#web/modules/mail/index.ts';
import type { PopupWindowApi } from './createPopupWindowController.ts';
import { MailPopupComposeProvider } from './MailPopupComposeProvider.tsx';
import { MinimizedControl, PopupAccount, PopupWindowContainer } from './windowChrome.tsx';

const DetailCard = lazy(async () => ({ default: (await loadPopupDetail()).PopupDetailCard }));
const DetailSubject = lazy(async () => ({ default: (await loadPopupDetail()).PopupDetailSubject }));

export function openDetailInPopupWindow(
  popupWindowApi: PopupWindowApi,
  item: StandaloneMailTabProps & { accountId: string },
  openPopupCompose: ComponentProps<typeof MailPopupComposeProvider>['openPopupCompose'],
): void {
  const { accountId, type, id } = item;
  const title = (
    <PopupAccount isQuiet accountId={accountId}>
      <DetailSubject type={type} id={id} />
    </PopupAccount>
  );
  popupWindowApi.add({
    key: `detail-${accountId}-${type}-${id}`,
    accountId,
    placement: 'topRight',
    initialOffset: { x: 64, y: 88 },
    renderMinimized: ({ close, restore }) => (
      <MinimizedControl title={title} onClose={close} onRestore={restore} />
    ),
    renderContent: ({ close, minimize }) => (
      <PopupWindowContainer
        title={title}
        onClose={close}
        onMinimize={minimize}
        onExpand={() => {
          standaloneMailTabConfig.openTab({ props: item }).focus();
          close();
        }}
        content={
          <PopupAccount accountId={accountId}>
            <MailPopupComposeProvider accountId={accountId} openPopupCompose={openPopupCompose}>
              <DetailCard {...item} onClose={close} />
            </MailPopupComposeProvider>
          </PopupAccount>
        }
      />
    ),
  });
}
