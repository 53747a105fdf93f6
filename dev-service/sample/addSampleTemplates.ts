/*
 * Stores sample mail templates in a mailbox, some personal and some shared with a department, and
 * marks two of them as recently used. An inner helper turns text lines and optional details into
 * one template and returns its id. Attachment bytes go to the mailbox's file store, and the
 * template keeps the returned file id. The recent list is written last because it needs ids that
 * exist only once the templates have been added.
 */
import type { Person } from 'corvane-spec';
import { rootDepartmentId } from '../directory/directory.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { recentTemplatesRecord } from '../templates/templateHandlers.ts';
import { drawBars } from './drawPicture.ts';
import { pdf } from './letter.ts';
import { clara, daniel, jonas, mei } from './people.ts';

interface SampleTemplate {
  owner?: Person;
  /** Makes the template public. */
  departmentId?: string;
  subject?: string;
  to?: Person[];
  files?: { name: string; content: Buffer; contentId?: string }[];
}

export function addSampleTemplates({ templates, files, records }: Mailbox): void {
  function add(name: string, lines: string[], sample: SampleTemplate = {}): string {
    // With no details given, the result is a personal template of the default owner, with an empty
    // subject and no recipients.
    const { owner = clara, departmentId, subject = '', to = [] } = sample;
    // A department id sets two fields that must agree: the type becomes 'domainShared' and the
    // scope names that department. Lines go into the HTML unescaped, which lets them carry bold
    // text or an image, so a literal angle bracket has to be escaped by the caller. An empty line
    // gets a line break, as an empty div would have no height.
    return templates.add({
      name,
      type: departmentId ? 'domainShared' : 'personal',
      isDraft: false,
      ownerEmail: owner.email,
      message: {
        subject,
        body: { bodyHtml: lines.map((line) => `<div>${line || '<br>'}</div>`).join('') },
        toRecipients: to,
        ccRecipients: [],
        bccRecipients: [],
        extensions: {},
      },
      attachments: (sample.files ?? []).map(({ content, ...file }, index) => ({
        ...file,
        id: `${index + 1}`,
        size: content.length,
        fileId: files.add(content),
      })),
      scope: { uids: [], depids: departmentId ? [departmentId] : [] },
    }).id;
  }

  const berth = add(
    'Berth request',
    [
      'Dear Daniel,',
      '',
      'Please reserve a berth for this call:',
      '',
      '<b>Vessel:</b>',
      '<b>Arrival:</b>',
      '<b>Draught:</b>',
    ],
    { subject: 'Berth request', to: [daniel] },
  );
  const thanks = add('Thanks, will check', [
    'Thank you for your message. I will look into it and get back to you by tomorrow.',
  ]);
  // The contentId must equal the name after "cid:" in the body's image, or the chart does not
  // appear in the text.
  const chart = { name: 'moves.png', content: drawBars([0.5, 0.7, 0.6, 0.9]), contentId: 'moves' };
  add(
    'Weekly report',
    [
      'Hello all,',
      '',
      'Container moves of the last four weeks:',
      '<img src="cid:moves" alt="Moves per week" width="320">',
    ],
    { subject: 'Operations, weekly report', to: [jonas, mei], files: [chart] },
  );
  add(
    'Visitor instructions',
    ['Welcome to Northmere.', '', 'Report at Gate 1 with photo ID, and read the attached rules.'],
    {
      subject: 'Your visit to Northmere',
      departmentId: rootDepartmentId,
      files: [pdf('Site rules', 'Helmets and vests beyond the gate.')],
    },
  );
  add('Storm warning', ['Cranes stop at 20 m/s. Secure all empty containers now.'], {
    owner: jonas,
    subject: 'Storm warning',
    departmentId: 'operations',
  });
  add('Payment reminder', ['Our records show that the invoice below is still open.'], {
    owner: mei,
    subject: 'Reminder: open invoice',
    departmentId: 'finance',
  });
  // The order here is independent of creation: the thanks template comes first although it was
  // added second.
  records.write(recentTemplatesRecord, [thanks, berth]);
}
