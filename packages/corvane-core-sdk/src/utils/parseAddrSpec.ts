import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Splits an email address at its only at sign, without validating either half. */
export function parseAddrSpec(
  addrSpec: string,
): EitherResult<{ localPart: string; domain: string }> {
  const [localPart, domain, ...rest] = addrSpec.split('@');
  if (localPart && domain && rest.length === 0) return ok({ localPart, domain });
  return err({
    code: GlobalErrCode.PARSE_ADDR_SPEC_INVALID_ADDR,
    reason: `Provided addr-spec [${addrSpec}] is invalid.`,
  });
}
