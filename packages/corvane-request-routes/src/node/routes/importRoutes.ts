import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type Endpoint, requestEndpoints } from 'corvane-interface';
import type { RequestRecord } from '../../requestContracts.ts';
import type { RouteFamily } from './RouteFamily.ts';

interface ImportResponse extends RequestRecord {
  /** "100" for success. */
  code?: string;
  message?: string;
  taskId?: string;
  total?: number;
}

/** Contacts and members of mail groups, read from a file by the service. */
export const createImportRoutes: RouteFamily = ({ callApiHost, openFile }) => {
  async function importFile(
    endpoint: Endpoint,
    file: File,
    query: RequestRecord,
    failures: { refused: string; lost: Pick<BasicError, 'code' | 'reason'> },
  ): Promise<EitherResult<ImportResponse>> {
    const body = new FormData();
    body.append('name', file.name);
    body.append('file', file);
    const response = await callApiHost<ImportResponse>(endpoint, {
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
      const endpoint = requestEndpoints.ContactsPrepareImport;
      return importFile(
        endpoint,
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
      const endpoint = requestEndpoints.MailGroupImportMailGroupMembers;
      const response = await importFile(
        endpoint,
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
