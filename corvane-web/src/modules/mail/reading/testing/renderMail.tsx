/*
 * Helpers for browser tests of the reading pane. `renderMail` finds or delivers a mail on a test
 * backend, renders it in a pane of fixed size and returns the view with the mail's id and a
 * request counter. Its `showWith` then replaces the view by a card whose data is overlaid with
 * chosen fields. The locators and `bodyText` read what is on the page.
 */
import type { MailDetail } from 'corvane-core-sdk';
import { connectTestBackend, sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { type RenderFeatureOptions, renderFeature } from 'corvane-testing/feature';
import type { ReactNode } from 'react';
import { page } from 'vitest/browser';
import { listOnService } from '../../testing/mailbox.ts';
import { MailSubjectTranslationProvider } from '../../translation/index.ts';
import { MailCard } from '../card/MailCard.tsx';
import { useMail } from '../detailHooks.ts';
import { MailDetailV2 } from '../MailDetailV2.tsx';
import { useMailReadAudit } from '../useMailReadAudit.ts';

type IncomingMail = Partial<Parameters<TestBackend['control']['receiveMail']>[0]>;

export const outsider = { name: 'Ann Hollin', email: 'ann@hollin.example' };

/**
 * Exact, so that the name "Reply" doesn't also match "Reply all".
 */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

export const menuItem = (name: string | RegExp) => page.getByRole('menuitem', { name });

/**
 * The fixed size keeps layout and visibility from depending on the browser window.
 */
export const inPane = (view: ReactNode) => <div style={{ width: 760, height: 600 }}>{view}</div>;

/**
 * A body can be shown in a frame or directly in the page, and the frame's text takes precedence.
 * The result is undefined if no body is rendered.
 */
export const bodyText = (root: ParentNode = document) => {
  const body = root.querySelector('[data-mail-body]');
  return (
    body?.querySelector('iframe')?.contentDocument?.body?.textContent ?? body?.textContent
  )?.trim();
};

/**
 * Compares the start of the subject and takes the first match in list order. It throws if there is
 * none, so a test stops here and not at a later assertion.
 */
export async function findSample(backend: TestBackend, folderId: string, subject: string) {
  const mail = (await listOnService(backend, { folderId })).find((row) =>
    row.subject.startsWith(subject),
  );
  if (!mail) throw new Error(`The sample account has no mail "${subject}".`);
  return mail;
}

/** Opens a newly received mail, or the sample account's mail with that subject. */
export async function renderMail(
  mail: IncomingMail | { sample: string; folderId: string },
  options: RenderFeatureOptions = {},
) {
  const backend = options.backend ?? (await connectTestBackend());
  // The defaults come before the given fields, so a test can name just what it cares about and
  // override the rest.
  const mailId =
    'sample' in mail
      ? (await findSample(backend, mail.folderId, mail.sample)).mailId
      : await backend.control.receiveMail({
          email: sampleEmail,
          from: outsider,
          subject: 'Berths',
          body: '<p>Hello</p>',
          ...mail,
        });
  const view = await renderFeature(inPane(<MailDetailV2 mailId={mailId} />), {
    ...options,
    backend,
  });
  return {
    ...view,
    mailId,
    // A key that the backend hasn't counted gives 0.
    countRequests: async (key: string) => (await backend.control.countRequests({}))[key] ?? 0,
    /** Shows the mail with fields that the development service can't produce. */
    showWith: (fields: Partial<MailDetail>) =>
      view.rerender(
        inPane(<ChangedMail key={JSON.stringify(fields)} mailId={mailId} fields={fields} />),
      ),
  };
}

/**
 * Overlays the fields on the live data, so they survive later updates of the mail. While the mail
 * loads, `data` stays undefined and the card sees a normal loading state. The key that `showWith`
 * sets mounts this anew whenever the fields differ.
 */
function ChangedMail({ mailId, fields }: { mailId: string; fields: Partial<MailDetail> }) {
  const { data, ...subscription } = useMail({ mailId });
  return (
    <MailSubjectTranslationProvider sourceSubject="">
      <MailCard
        mailId={mailId}
        readAudit={useMailReadAudit(mailId)}
        subscription={{ ...subscription, data: data && { ...data, ...fields } }}
      />
    </MailSubjectTranslationProvider>
  );
}
