import { ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import { resolveAccountEmbeddedAttachmentUrl } from './tokenAccess.ts';

const deps = {
  apiHostPrefix: 'https://mail.example',
  serverAbility: { enableClientTempAuth: true },
  accessTokenManager: { getAccessToken: async () => ok('secret') },
  attachmentResourceAccessor: {
    isEmbeddedAttachmentSrc: () => false,
    getAccessibleUrlFromEmbeddedAttachmentSrc: async () => ok('from the host'),
  },
};

it.each([
  ['/attachment/x?tt=old&f=1', /^https:\/\/mail\.example\/attachment\/x\?f=1&tt=\d+\.[\da-f]{64}$/],
  ['https://other.example/a.png?tt=1', /^https:\/\/other\.example\/a\.png\?tt=1$/],
  ['host-scheme://a/b', /^from the host$/],
])("authorizes only the account's own URLs, once: %s", async (src, expected) => {
  expect((await resolveAccountEmbeddedAttachmentUrl(src, deps)).value).toMatch(expected);
});
