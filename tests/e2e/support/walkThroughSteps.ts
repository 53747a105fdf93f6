import type { Locator, Page } from 'playwright-core';

/** Called for each view as soon as it shows. */
export type Visit = (view: string) => Promise<void>;

/** `t` returns the texts of the language that the page shows. */
export interface Walk {
  page: Page;
  t: (key: string) => string;
  visit: Visit;
}

/** Waits until nothing moves or loads any more. */
export async function whenIdle(page: Page): Promise<void> {
  await page.waitForFunction(
    () =>
      !document.querySelector('[aria-busy="true"]') &&
      document.getAnimations().every(({ playState, effect }) => {
        const isEndless = effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
        return playState !== 'running' || isEndless;
      }),
  );
}

const button = (parent: Page | Locator, name: string) =>
  parent.getByRole('button', { name, exact: true });

/** Visits the view that has this control. */
async function visitOnce({ page, visit }: Walk, control: Locator, view: string) {
  await control.waitFor();
  // Over a button of the new view, it would open a tooltip.
  await page.mouse.move(0, 0);
  await whenIdle(page);
  await visit(view);
}

/** Goes through the template manager, which opens from this new mail. */
export async function walkThroughTemplates(walk: Walk, view: Locator): Promise<void> {
  const { page, t } = walk;
  const dialog = page.getByRole('dialog', { name: t('template.insert') });
  await button(view, t('template.insert')).click();
  await page.getByRole('menuitem', { name: t('template.view.all.templates') }).click();
  await visitOnce(walk, button(dialog, t('template.delete.template')), 'templates');
  await dialog.getByRole('tab', { name: t('template.common.template') }).click();
  // In some languages, the icon to edit the template has the same name.
  const change = button(dialog, t('template.change')).filter({ hasText: /./ });
  await visitOnce(walk, change, 'templates, public');
  await change.click();
  const back = button(dialog, t('template.back')).first();
  await visitOnce(walk, button(dialog, t('misctext.save')), 'templates, permission');
  await back.click();
  await button(dialog, t('misctext.edit')).first().click();
  const text = dialog.getByRole('textbox', { name: t('template.body') });
  await visitOnce(walk, text, 'templates, editor');
  await button(dialog, t('misctext.close')).click();
  await dialog.waitFor({ state: 'detached' });
}

/** Adds a sheet and personal files to this mail merge, also when it has some already. */
export async function walkThroughMerge(walk: Walk, view: Locator): Promise<void> {
  const { page, t } = walk;
  const sheetName = 'Payslips.csv';
  const chip = view
    .getByRole('button', { name: t('mail.merge.sheet.title') })
    .or(view.getByRole('button', { name: sheetName }));
  const dialog = page.getByRole('dialog');
  const drop = (name: string, content: string) =>
    dialog.getByRole('status').evaluate(
      (area, file) => {
        const dataTransfer = new DataTransfer();
        dataTransfer.items.add(new File([file.content], file.name));
        area.dispatchEvent(
          new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }),
        );
      },
      { name, content },
    );

  await chip.click();
  await visitOnce(walk, button(dialog, t('mail.merge.sheet.choose')), 'merge, sheet');
  await dialog.getByRole('checkbox').check();
  const columns = [t('mail.merge.recipient.mail.address'), t('mail.merge.attachment.column')];
  const rows = ['jonas@northmere.example,Jonas.txt', 'mei@northmere.example,Mei.txt'];
  await drop(sheetName, [columns.map((name) => `"${name}"`).join(','), ...rows].join('\n'));
  const useSheet = button(dialog, t('mail.merge.sheet.use'));
  await visitOnce(walk, useSheet, 'merge, rows');
  await useSheet.click();
  const addFiles = button(dialog, t('mail.merge.upload.personalized.attachment'));
  await visitOnce(walk, addFiles, 'merge, recipients added');
  await addFiles.click();
  await visitOnce(walk, button(dialog, t('mail.merge.attachment.choose.folder')), 'merge, files');
  await drop('Jonas.txt', 'Thank you');
  const next = button(dialog, t('misctext.next.step')).and(page.locator(':enabled'));
  await visitOnce(walk, next, 'merge, matches');
  await next.click();
  await button(dialog, t('common.continue')).click();
  const useFiles = button(dialog, t('mail.merge.attachment.use'));
  await visitOnce(walk, useFiles, 'merge, files added');
  await useFiles.click();
  const preview = button(view, t('misctext.preview'));
  await visitOnce(walk, preview, 'merge');
  await preview.click();
  await visitOnce(walk, dialog.getByRole('heading').first(), 'merge, preview');
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
}

/** Opens a mail of the imported mailbox in the first tab, and goes back. */
export async function walkThroughPstMailbox(walk: Walk): Promise<void> {
  const { page } = walk;
  await page.getByRole('tree', { name: 'Harbour' }).getByText('Letters').click();
  const mail = page.locator('[data-mail-id]').getByText('Tide table').first();
  await visitOnce(walk, mail, 'imported mailbox');
  await mail.click();
  const pane = page.getByRole('heading', { name: 'Tide table' });
  await visitOnce(walk, pane, 'imported mailbox, mail');
  await page.goBack();
  await pane.waitFor({ state: 'detached' });
}
