import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';

export const MaxMailGroupMembersNumberPerPage = 50;

const memberPage = z.object({
  dataList: z.array(z.object({ email: z.string() })),
  total: z.number(),
});

export async function getMailGroupMembers(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { address, offset, length }: { address: string; offset: number; length: number },
) {
  const query = JSON.stringify({ email: address });
  const response = await requestClient.request('MailGroupGetMailGroupMembers', {
    offset,
    length,
    query,
  });
  return checkResponse('MailGroupGetMailGroupMembers', response, memberPage).applyOnOk(
    ({ dataList, total }) => ({ members: dataList, total }),
  );
}
