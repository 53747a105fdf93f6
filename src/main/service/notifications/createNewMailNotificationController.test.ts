import { expect, it, vi } from 'vitest';
import type { HostNotificationOptions } from '../../host/index.ts';
import { createTranslation } from '../../utils/translation.ts';
import { createNewMailNotificationController } from './createNewMailNotificationController.ts';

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
  expect(shown.map(({ body }) => body)).toEqual([
    'Ana: (No subject)',
    'Plans',
    'Bo: Tides\nand 2 more new mails',
  ]);

  shown[0]?.onClick?.();
  shown[0]?.onClick?.();
  expect(onNotificationClick).toHaveBeenCalledOnce();
  for (const mailId of ['clicked', 'unknown', 'open', 'open']) controller.close({ mailId });
  await expect.poll(() => closed).toEqual(['Plans']);
});
