/*
 * Helpers for browser tests that show one mail of the sample account in its popup card. A mail is
 * looked up by the start of its subject, and the lookup uses the same backend as the rendered
 * card, so that the id is known to both.
 */
import { connectTestBackend, type TestBackend } from 'corvane-testing/browser';
import { type RenderFeatureOptions, renderFeature } from 'corvane-testing/feature';
import { page } from 'vitest/browser';
import { loadPopupDetail } from '#web/modules/mail/index.ts';
import { listOnService } from '#web/modules/mail/testing/mailbox.ts';

/**
 * The whole name must match here; `menuItem` also accepts a part of it.
 */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

export const menuItem = (name: string | RegExp) => page.getByRole('menuitem', { name });

/**
 * Takes the first match in the folder and throws when there is none.
 */
export async function findMailId(backend: TestBackend, subject: string, folderId = '2') {
  const mail = (await listOnService(backend, { folderId })).find((row) =>
    row.subject.startsWith(subject),
  );
  if (!mail) throw new Error(`The sample account has no mail "${subject}".`);
  return mail.mailId;
}

/** Opens a mail of the sample account, with everything that features add to it. */
export async function openMail(subject: string, options: RenderFeatureOptions = {}) {
  const backend = options.backend ?? (await connectTestBackend());
  const { PopupDetailCard } = await loadPopupDetail();
  const show = (mailId: string) => (
    <div style={{ width: 760, height: 640 }}>
      <PopupDetailCard type="mail" id={mailId} onClose={() => undefined} />
    </div>
  );
  const view = await renderFeature(show(await findMailId(backend, subject)), {
    ...options,
    backend,
  });
  return {
    ...view,
    // Renders the card again in the same view with another id, instead of starting a new one.
    openNext: async (next: string) => view.rerender(show(await findMailId(backend, next))),
  };
}
