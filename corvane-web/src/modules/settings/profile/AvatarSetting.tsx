import { ContactsLOutlinedIcon, CorVaneButton } from 'corvane-component';
import { useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { getAvatarUri } from '#common/customProtocol/avatarUri.ts';
import { refreshAvatars } from '#web/components/index.ts';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/index.ts';
import { SettingsHint, useSettingsFeedback } from '../frame/index.ts';
import { AvatarCropDialog } from './AvatarCropDialog.tsx';
import { convertFileToUrl } from './avatarImage.ts';

const previews = [
  { size: 80, radius: 40, label: 'large' },
  { size: 50, radius: 25, label: 'medium' },
  { size: 32, radius: 16, label: 'small' },
] as const;

const Previews = styled.div`
  display: flex;
  align-items: end;
  gap: 22px;
  margin-bottom: 12px;

  figure {
    display: grid;
    justify-items: center;
    gap: 4px;
    margin: 0;
  }

  img {
    object-fit: cover;
  }
`;

const Placeholder = styled.div`
  display: grid;
  place-items: center;
  background: ${({ theme }) => theme.colorBackgroundTagPrimary};
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/** The previews of the picture just chosen, else of the service's. */
function useUserProfileAvatar(localImage: string | undefined) {
  const { t } = useTranslation();
  const { accountId, accountEndpoint } = useCoreSDK();
  const address = useUserSetting('email') ?? '';
  const avatarAddr = useUserSetting('avatarAddr');
  const [missingSrc, setMissingSrc] = useState<string>();
  const serverImage =
    (avatarAddr && URL.parse(avatarAddr, `${accountEndpoint.apiOrigin}/`)?.href) ||
    getAvatarUri({ accountId, address, size: 160 });
  const src = localImage ?? serverImage;

  return previews.map(({ size, radius, label }) => {
    const style = { width: size, height: size, borderRadius: radius };
    const text = t(`setting.profile.avatar.${label}`);
    return (
      <figure key={size}>
        {src === missingSrc ? (
          <Placeholder style={style}>
            <ContactsLOutlinedIcon size={size / 2} />
          </Placeholder>
        ) : (
          <>
            <img src={src} alt={text} style={style} onError={() => setMissingSrc(src)} />
            <SettingsHint as="figcaption" aria-hidden>
              {text}
            </SettingsHint>
          </>
        )}
      </figure>
    );
  });
}

/** Revokes the URL of a picture once another one takes its place. */
function useObjectUrl() {
  const state = useState<string>();
  const [url] = state;
  useEffect(() => () => URL.revokeObjectURL(url ?? ''), [url]);
  return state;
}

/** Saves on its own, apart from the profile form. */
export function AvatarSetting() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { check, report } = useSettingsFeedback();
  const email = useUserSetting('email');
  const [chosenImage, setChosenImage] = useObjectUrl();
  const [savedImage, setSavedImage] = useObjectUrl();

  async function choose() {
    const [file] = await selectFiles({
      multiple: false,
      accept: ['png', 'jpg', 'jpeg', 'gif', 'webp'],
    });
    if (!file) return;
    const image = await convertFileToUrl(file);
    if (image.isOk()) setChosenImage(image.value);
    else check(image, 'setting.profile.avatar.unreadable');
  }

  async function save(file: Blob) {
    if (!report(await settingsSDK.updateAvatarAsync({ file }))) return;
    if (email) refreshAvatars(email);
    const image = await convertFileToUrl(file);
    if (image.isOk()) setSavedImage(image.value);
    setChosenImage(undefined);
  }

  return (
    <div>
      <Previews>{useUserProfileAvatar(chosenImage ?? savedImage)}</Previews>
      <CorVaneButton onClick={choose}>{t('setting.profile.avatar.change')}</CorVaneButton>
      {chosenImage && (
        <AvatarCropDialog
          src={chosenImage}
          onOk={save}
          onCancel={() => setChosenImage(undefined)}
        />
      )}
    </div>
  );
}
