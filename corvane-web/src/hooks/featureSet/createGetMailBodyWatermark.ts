import { dayjs, type WatermarkConfig } from 'corvane-utils';
import type { CoreSDK } from '../host/coreSDK.tsx';

/** `type` is "none" when there is no watermark. */
export type MailBodyWatermark = { type: string; text?: string | string[]; imageUrl?: string };

interface WatermarkOptions {
  config: WatermarkConfig;
  user: { email: string; displayName?: string };
  sdk: Pick<CoreSDK, 'peopleSDK' | 'requestClient'>;
}

/** Creates the marks that show who is reading a mail, as the organisation has configured them. */
export function createGetMailBodyWatermark({ config, user, sdk }: WatermarkOptions) {
  const { email, displayName } = user;
  let directoryLines: Promise<(string | false | undefined)[]> | undefined;

  async function loadDirectoryLines() {
    const found = await sdk.requestClient.request('DirectoryGetPeopleByEmails', {
      emails: [email],
    });
    const { employeeNo, mobilePhone, departmentIds } =
      (found.isOk() && found.value.users?.[0]) || {};
    const departmentId = config.showDepartment && departmentIds?.[0];
    const chain = departmentId ? await sdk.peopleSDK.getDepartmentChain(departmentId) : undefined;
    // The next mail tries again.
    if (found.isErr() || chain?.isErr()) directoryLines = undefined;
    return [
      config.showEmployeeId && employeeNo,
      chain?.isOk() && chain.value.at(-1)?.name,
      config.showMobilePhone && mobilePhone,
    ];
  }

  return async (): Promise<MailBodyWatermark> => {
    directoryLines ??= loadDirectoryLines();
    const lines = [
      config.showName && displayName,
      config.showEmail && email,
      ...(await directoryLines),
      config.showTime && dayjs().format('YYYY-MM-DD HH:mm'),
      config.customText,
    ].flatMap((line) => line || []);
    return lines.length > 0 ? { type: 'text', text: lines } : { type: 'none' };
  };
}
