import type { ComposeMailRmV2, IMailData } from 'corvane-core-sdk';
import { getReactiveValueUntil } from 'corvane-utils';
import { sampleEmail } from '../common/sampleAccounts.ts';
import { unwrap } from '../common/unwrap.ts';
import { connectPageSdk } from './connectPageSdk.ts';
import { connectTestBackend } from './connectTestBackend.ts';

/** The sample account's page SDK, and ways to check what the service holds after composing. */
export async function setUpCompose() {
  const backend = await connectTestBackend();
  const page = await connectPageSdk();

  /** The mails of a folder whose subject contains the given text, newest first. */
  async function findMails(folderId: string, subject: string, email: string = sampleEmail) {
    const query = JSON.stringify({ folderId });
    const list = await backend.requestAs(email, 'MailQueryMailList', {
      query,
      offset: 0,
      length: 100,
    });
    const mails: IMailData[] = [];
    for (const { mailId } of list.dataList.filter((mail) => mail.subject.includes(subject))) {
      const { data } = await backend.requestAs(email, 'MailLoadMail', { mailId });
      if (data) mails.push(data);
    }
    return mails;
  }

  /** A mail's attachments as pairs of file name and text. */
  async function readAttachments(mail: IMailData | undefined) {
    const { accessToken } = await backend.control.signIn({ email: mail?.owner ?? '' });
    const headers = { authorization: `Bearer ${accessToken}` };
    const files = (mail?.attachList ?? []).map(async ({ fileName, downloadUrl = '' }) => {
      return [fileName, await (await fetch(downloadUrl, { headers })).text()];
    });
    return Promise.all(files);
  }

  return {
    ...page,
    backend,
    mailSDK: page.sdk.mailSDK,
    findMails,
    readAttachments,
    listBackups: async () => unwrap(await (await page.sdk.deps.getDraftStorage()).list()),
  };
}

export async function initialized(compose: ComposeMailRmV2): Promise<ComposeMailRmV2> {
  unwrap(await compose.init());
  return compose;
}

/** Resolves once no upload is waiting or running. */
export async function uploadsOf(compose: ComposeMailRmV2) {
  const value = await getReactiveValueUntil(compose, ({ attachments }) =>
    attachments.every(({ status }) => status === 'SUCCESSFUL' || status === 'FAILED'),
  );
  return unwrap(value).attachments;
}
