import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import * as z from 'zod/mini';
import type { SdkDeps } from '../base/sdkDeps.ts';

const placeholders = z.array(
  z.object({
    content: z.string(),
    /** CSS properties by name, in camel case or with hyphens. */
    style: z.nullish(z.record(z.string(), z.union([z.string(), z.number()]))),
    link: z.nullish(z.string()),
  }),
);

export interface BannerNotice {
  /** Untrusted HTML, in which {0} to {9} stand for the placeholders. */
  message: string;
  messagePlaceholders?: z.output<typeof placeholders>;
}

export async function getBannerNoticeList({
  requestClient,
}: SdkDeps): Promise<EitherResult<BannerNotice[]>> {
  const result = await requestClient.request('GetBannerNoticeList', { sceneType: 'USER_HOMEPAGE' });
  if (result.isErr()) return result;
  try {
    return ok(
      result.value.notices.map(({ msg: { msg, msgParams } }) => ({
        message: msg,
        ...(msgParams && {
          messagePlaceholders: placeholders.parse(JSON.parse(msgParams.msgPlaceHolder)),
        }),
      })),
    );
  } catch (cause) {
    return err({
      code: GlobalErrCode.NOTICE_BANNER_NOTICE_MESSAGE_PLACEHOLDER_PARSE_ERROR,
      reason: `Parse banner notice message placeholder failed. Origin data is ${JSON.stringify(result.value.notices)}`,
      cause,
    });
  }
}
