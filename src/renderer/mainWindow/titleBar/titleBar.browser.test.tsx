/*
 * Renders the main window on a fake bridge and drives its title bar: the update and network
 * entrances, an account without service, and the window buttons. The tests emit events as the main
 * process would and look at the calls that the backend recorded. They poll, since page and bridge
 * respond asynchronously.
 */
import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';

const button = (name: string) => page.getByRole('banner').getByRole('button', { name });

it('lets events win over late snapshots of the updater and the network', async () => {
  // The test resolves these promises itself, so it can hold the snapshots back until the events
  // have been emitted.
  const [updater, network] = [Promise.withResolvers(), Promise.withResolvers()];
  const { backend } = await renderMainWindow({
    params: { updaterEnabled: true },
    bridge: {
      'updater.getCurrentState': () => updater.promise,
      'updater.openUpdateWindow': () => undefined,
      'networkConnectStatus.getNetworkStatus': () => network.promise,
    },
  });
  backend.emit('updater', 'UpdateDownloaded', { version: '2.0.0' });
  backend.emit('networkConnectStatus', 'onNetworkStatusChange', { status: 'abnormal' });
  // Both snapshots contradict the events before them: Idle against a downloaded update, normal
  // against abnormal. The checks below fail if either one replaces the newer state.
  updater.resolve({ state: 'Idle' });
  network.resolve('normal');

  const update = button('An update is ready to install');
  await expect.element(update).toHaveAttribute('data-red-dot', 'true');
  await update.click();
  // The same version is announced again after the click. The last check of this test shows that
  // the red dot stays off all the same.
  backend.emit('updater', 'UpdateDownloaded', { version: '2.0.0' });
  await expect.poll(() => backend.callsOf('updater.openUpdateWindow')).toHaveLength(1);

  // Going back from the update button must reach the network button, so this checks their order
  // too. Escape must then return the focus from the dialog to the button.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(button('Offline')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('dialog', { name: 'Offline' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Offline')).toHaveFocus();
  await expect.element(update).toHaveAttribute('data-red-dot', 'false');
});

it('names a running account that has lost its service beside a working one', async () => {
  const { backend } = await renderMainWindow({ accounts: [sampleEmail, colleagueEmail] });
  backend.emit('networkConnectStatus', 'onUnreachableAccountsChange', [colleagueEmail]);
  await button('Offline').click();
  const rows = page.getByRole('dialog', { name: 'Offline' }).getByRole('group');
  // The assertion needs a single matching element, so it also fails if the working account gets a
  // row.
  await expect.element(rows).toHaveAccessibleName(colleagueEmail);

  backend.emit('networkConnectStatus', 'onUnreachableAccountsChange', []);
  await expect.element(button('Offline')).not.toBeInTheDocument();
});

it("follows the window's maximised state", async () => {
  const { backend } = await renderMainWindow({
    bridge: {
      'currentWindow.isMaximized': () => true,
      'currentWindow.unmaximize': () => undefined,
    },
  });
  await button('Restore').click();
  await expect.poll(() => backend.callsOf('currentWindow.unmaximize')).toHaveLength(1);
  // The faked unmaximize call changes no state, so the page has to learn of the new state from
  // this event.
  backend.emit('currentWindow', 'unmaximize');
  await expect.element(button('Maximise')).toBeVisible();
});
