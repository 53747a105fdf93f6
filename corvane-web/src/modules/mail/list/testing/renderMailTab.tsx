import type { SettingsV2, UserSetting } from 'corvane-core-sdk';
import { connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { type RenderFeatureOptions, renderFeature, useTabViewProps } from 'corvane-testing/feature';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { MailModule } from '../../frame/MailModule.tsx';
import { decodeDetailIdPath, type MailTabState } from '../../routes/index.ts';

function MailTab() {
  // The test's tab holds a mail tab's state.
  return <MailModule {...(useTabViewProps() as unknown as TabViewProps<object, MailTabState>)} />;
}

const hourMs = 3_600_000;

export const waitFor = <Value,>(read: () => Value) => expect.poll(() => read());

export const viewport = () => page.getByRole('grid', { name: 'Mail list' });

export const rows = () => [
  ...document.querySelectorAll<HTMLElement>('[data-mail-id], [data-session-id]'),
];

const subjectOf = (row: Element | null) => row?.querySelector('.subject > .text')?.textContent;

export const subjects = (selector = '*') =>
  rows()
    .filter((row) => row.matches(selector))
    .map(subjectOf);

export const row = (subject: string) => viewport().getByText(subject, { exact: true });

/** Each row in view with its distance from the top of the list. */
export function rowsInView() {
  const { top, bottom } = viewport().element().getBoundingClientRect();
  return rows()
    .map((one) => ({ subject: subjectOf(one), box: one.getBoundingClientRect() }))
    .filter(({ box }) => box.bottom > top && box.top < bottom)
    .map(({ subject, box }) => `${subject} at ${box.top - top}`);
}

type Control = Awaited<ReturnType<typeof connectTestBackend>>['control'];

/** Late pushes for a test's own mails reload the list. Leaves the request counts at zero. */
export const whenPushesEnd = (control: Control) =>
  waitFor(async () => {
    await control.reset({});
    await new Promise((resolve) => setTimeout(resolve, 2000));
    const counts = await control.countRequests({});
    return counts.MailListFolderMessages || counts.MMSLoadIncrement;
  }).toBeFalsy();

/** The mail tab on a new folder with "Mail 0" (the newest) to "Mail n", `hoursApart` each. */
export async function renderMailTab({
  mails = 12,
  hoursApart = 1,
  route,
  userSetting,
  settings,
  beforeMount,
  ...options
}: RenderFeatureOptions & {
  mails?: number;
  hoursApart?: number;
  route?: Partial<MailTabState>;
  userSetting?: Partial<UserSetting>;
  settings?: Partial<SettingsV2>;
  beforeMount?: (control: Control) => Promise<void>;
} = {}) {
  const backend = await connectTestBackend();
  const { control } = backend;
  const { sdk, rerender, ...tab } = await renderFeature(null, { ...options, backend });
  const navigation = sdk.mailSDK.getNavigationRM();
  await waitFor(() => navigation.value.folders.length).toBeGreaterThan(0);
  unwrap(await navigation.createFolder({ name: 'Tests', parentFolderId: '' }));
  const findFolder = () => navigation.value.folders.find(({ name }) => name === 'Tests');
  await waitFor(findFolder).toBeDefined();
  const folderId = findFolder()?.id ?? '';

  const receive = (
    subject: string,
    fields: Partial<Parameters<typeof control.receiveMail>[0]> = {},
  ) =>
    control.receiveMail({
      email: sampleEmail,
      folderId,
      from: { name: 'Omar Benali', email: 'omar@harbour.example' },
      subject,
      ...fields,
    });
  const now = Date.now();
  const mailIds = await Promise.all(
    Array.from({ length: mails }, (_, index) =>
      receive(`Mail ${index}`, { date: now - 1000 - index * hoursApart * hourMs }),
    ),
  );
  await waitFor(() => findFolder()?.unreadCount).toBe(mails);
  if (userSetting) sdk.globalConfigSDK.updateUserSetting(userSetting);
  if (settings) unwrap(await sdk.settingsSDK.settingsV2.update(settings));

  await beforeMount?.(control);

  let currentTab: ReturnType<typeof useTabViewProps> | undefined;
  function GrabTab() {
    currentTab = useTabViewProps();
    return null;
  }
  rerender(<GrabTab />);
  const goTo = (state: Partial<MailTabState>) =>
    currentTab?.replaceState({
      navInfo: `folder-${folderId}`,
      mailListFilterMode: 'all',
      ...state,
    });
  goTo(route ?? {});
  await waitFor(() => currentTab?.tabState).toHaveProperty('navInfo');
  rerender(
    <div style={{ height: 640 }}>
      <MailTab />
    </div>,
  );

  const getState = (): Partial<MailTabState> => tab.getOwnTab()?.state ?? {};
  return {
    ...tab,
    sdk,
    backend,
    control,
    folderId,
    mailIds,
    receive,
    goTo,
    getState,
    emit: backend.emit,
    stopService: backend.stopService,
    startService: backend.startService,
    getOpenItem: () => unwrap(decodeDetailIdPath(getState().detailInfo ?? btoa('{}'))),
    /** Deletes as another client would. */
    deleteElsewhere: (mailId: string | undefined, { permanently = false } = {}) =>
      backend.requestAs(sampleEmail, 'MailOperateMails', {
        op: permanently ? 'delete_permanent' : 'move',
        mails: JSON.stringify([mailId]),
        argument: '6',
      }),
  };
}
