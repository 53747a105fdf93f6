/*
 * Renders the S/MIME choice and its two warnings from one `SmimeSetting`, without any state of its
 * own. The checkboxes pass each change back as a complete choice, and keep to the rule that
 * encryption brings a signature with it. The banners render nothing while the setting has no
 * problem to report.
 */
import { CorVaneCheckbox } from 'corvane-component';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { ButtonInMoreOptions } from '../ButtonInMoreOptions.tsx';
import type { SmimeSetting } from './useSendMailSmimeSetting.ts';

const maxNamedRecipients = 5;

export function SmimeCheckboxes({ smime }: { smime: SmimeSetting }) {
  // Ticking encryption turns the signature on and locks its box. Unticking it only unlocks the
  // box: the signature stays on, because `choice.signatureEnabled` is true by then.
  const { smimeComposeUserSetting: choice, updateSmimeComposeUserSetting: update } = smime;
  const { t } = useTranslation();
  return (
    <>
      <CorVaneCheckbox
        checked={choice.signatureEnabled}
        // Encrypted mail is always signed.
        disabled={choice.encryptEnabled}
        onChange={({ target }) => update({ ...choice, signatureEnabled: target.checked })}
      >
        {t('compose.smime.sign')}
      </CorVaneCheckbox>
      <CorVaneCheckbox
        checked={choice.encryptEnabled}
        onChange={({ target: { checked } }) =>
          update({ encryptEnabled: checked, signatureEnabled: checked || choice.signatureEnabled })
        }
      >
        {t('compose.smime.encrypt')}
      </CorVaneCheckbox>
    </>
  );
}

/** Says that the signature which the user has chosen is worth nothing from this address. */
export function SmimeSenderBanner({ smime }: { smime: SmimeSetting }) {
  const { t } = useTranslation();
  // Undefined unless a signature is chosen and the sender's loaded identity can't prove the
  // address.
  const { unverifiableSender: address } = smime;
  if (!address) return null;
  return (
    <Banner role="status" type="warning" message={t('compose.smime.unverifiable', { address })} />
  );
}

/** Names the recipients that keep the mail from being encrypted. */
export function SmimeRecipientsBanner({ smime }: { smime: SmimeSetting }) {
  const { t } = useTranslation();
  const { unusableRecipients: emails } = smime;
  if (emails.length === 0) return null;
  // Five addresses are named in full. Of seven, the first five are shown, followed by ', …', while
  // the copy button still copies all seven.
  const named = emails.slice(0, maxNamedRecipients).join(listSeparator());
  const addresses = emails.length > maxNamedRecipients ? `${named}, …` : named;
  return (
    <Banner
      role="status"
      type="warning"
      message={t('compose.smime.no.certificate', { addresses })}
      action={
        <>
          <ButtonInMoreOptions onClick={smime.copyUnusableRecipients}>
            {t('compose.smime.copy')}
          </ButtonInMoreOptions>
          <ButtonInMoreOptions
            onClick={() => smime.checkRecipientCertificates({ ignoreCache: true })}
          >
            {t('compose.smime.recheck')}
          </ButtonInMoreOptions>
        </>
      }
    />
  );
}
