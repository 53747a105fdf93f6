/*
 * Tests both ways a notification is taken away: by mail id through the controller, and by an abort
 * signal through showUntil. Fake hosts record the options they are given, so a test can play the
 * user by calling onClick or onClose itself.
 */
import { expect, it, vi } from 'vitest';
import type { HostNotificationOptions } from '../../host/index.ts';
import { createTranslation } from '../../utils/translation.ts';
import { createNewMailNotificationController } from './createNewMailNotificationController.ts';
import { showUntil } from './showUntil.ts';

it('names sender and subject, reports a click once, and closes only what is still shown', async () => {
  const shown: HostNotificationOptions[] = [];
  const closed: string[] = [];
  async function showNotification(options: HostNotificationOptions) {
    shown.push(options);
    return { close: () => void closed.push(options.body) };
  }
  const controller = createNewMailNotificationController(
    { showNotification },
    createTranslation('en').t,
  );
  const onNotificationClick = vi.fn();
  controller.show({ mailId: 'clicked', subject: '', from: { name: 'Ana' }, onNotificationClick });
  controller.show({ mailId: 'open', subject: 'Plans', from: { name: '' } });
  controller.show({ mailId: 'newest', subject: 'Tides', from: { name: 'Bo' }, otherCount: 2 });
  controller.show({
    mailId: 'own',
    subject: 'Crane',
    from: { name: '' },
    accountName: 'cy@x.example',
  });
  expect(shown.map(({ body }) => body)).toEqual([
    'Ana: (No subject)',
    'Plans',
    'Bo: Tides\nand 2 more new mails',
    'Crane\ncy@x.example',
  ]);

  shown[0]?.onClick?.();
  shown[0]?.onClick?.();
  expect(onNotificationClick).toHaveBeenCalledOnce();
  // Only the first close of 'open' has an effect: the click has already forgotten 'clicked',
  // 'unknown' was never shown, and the second 'open' finds no entry.
  for (const mailId of ['clicked', 'unknown', 'open', 'open']) controller.close({ mailId });
  await expect.poll(() => closed).toEqual(['Plans']);
});

it('takes the notifications of an account away when it ends, and opens nothing of it then', async () => {
  const shown: HostNotificationOptions[] = [];
  const close = vi.fn();
  const late = Promise.withResolvers<void>();
  const host = {
    async showNotification(options: HostNotificationOptions) {
      shown.push(options);
      // Holds this notification back until after the abort, to show that one that appears too late
      // is closed as well.
      if (options.title === 'late') await late.promise;
      return { close: () => close(options.title) };
    },
  };
  const account = new AbortController();
  const onClick = vi.fn();
  const show = (title: string) => showUntil(account.signal, host, { title, body: '', onClick });
  await show('read');
  shown[0]?.onClick?.();
  shown[0]?.onClose?.();
  await show('open');
  const opening = show('late');
  account.abort();
  late.resolve();
  await opening;
  await show('next');
  for (const { onClick } of shown) onClick?.();
  // 'read' is missing because the user had closed it before the abort. The clicks after the abort
  // do not reach onClick, whose one call came from 'read'.
  expect(close.mock.calls).toEqual([['open'], ['late']]);
  expect(onClick).toHaveBeenCalledOnce();
});
