import { type BasicError, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { RequestRecord } from '../../requestContracts.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Contacts and members of mail groups, read from a file by the service. */
export const createImportRoutes: RouteFamily = ({ callApiHost, openFile }) => {
  async function importFile(
    key: 'ContactsPrepareImport' | 'MailGroupImportMailGroupMembers',
    file: File,
    query: RequestRecord,
    failures: { refused: string; lost: Pick<BasicError, 'code' | 'reason'> },
  ) {
    const body = new FormData();
    body.append('name', file.name);
    body.append('file', file);
    const response = await callApiHost(key, {
      query,
      body,
      timeout: 20_000,
      failure: failures.lost,
    });
    if (response.isErr()) return response;
    const { code, message } = response.value;
    if (code === '100') return response;
    return err({ code: failures.refused, reason: `code: ${code}`, message });
  }

  return {
    async ContactsPrepareImport({ file, groupId, charset, repeat }) {
      const opened = await openFile(file);
      if (opened.isErr()) return opened;
      return importFile(
        'ContactsPrepareImport',
        opened.value,
        { groupId, charset, repeat },
        {
          refused: GlobalErrCode.CONTACT_PREPARE_IMPORT_CONTACTS_FAILED_CODE_IN_RESPONSE_INVALID,
          lost: {
            code: GlobalErrCode.CONTACT_PREPARE_IMPORT_CONTACTS_RPC_FAILED,
            reason: 'contact prepare import contacts request failed',
          },
        },
      );
    },

    async MailGroupImportMailGroupMembers({ groupId, fileInfo }) {
      const file = new File([fileInfo.content], fileInfo.name);
      const response = await importFile(
        'MailGroupImportMailGroupMembers',
        file,
        { groupId },
        {
          refused: GlobalErrCode.CONTACT_MAIL_GROUP_MEMBERS_IMPORT_FAILED_CODE_IN_RESPONSE_INVALID,
          lost: {
            code: GlobalErrCode.CONTACT_MAIL_GROUP_MEMBERS_IMPORT_FAILED_SEND_RPC_FAILED,
            reason: 'send import group members request failed',
          },
        },
      );
      return response.isErr() ? response : ok({});
    },
  };
};
