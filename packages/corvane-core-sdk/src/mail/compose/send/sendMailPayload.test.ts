import { expect, it, vi } from 'vitest';
import { createEmptyMailData } from '../MailContentReactiveModel.ts';
import { SendMailType } from '../sendMailData.ts';
import { convertSendMailDataToSendMailPayload } from './sendMailPayload.ts';

it('lets no received line break into the headers', () => {
  const from = { name: 'Clara', email: 'clara@b.example' };
  const payload = convertSendMailDataToSendMailPayload({
    sendMailData: {
      ...createEmptyMailData(),
      from,
      toRecipients: [{ name: 'Ann\r\nBcc: spy@c.example', email: 'ann@c.example' }],
      subject: 'Re: Plan\r\nBcc: spy@c.example',
      body: { contentType: 'text', content: 'Two\nlines' },
      attachments: [],
    },
    sendMailOption: { type: SendMailType.NewMail },
    htmlParser: { parse: vi.fn() },
    embedExternalAttachmentsInMailBody: vi.fn(),
  });
  expect(payload).toMatchObject({
    from,
    to: [{ name: 'Ann Bcc: spy@c.example', email: 'ann@c.example' }],
    subject: 'Re: Plan Bcc: spy@c.example',
    body: 'Two\nlines',
  });
});
