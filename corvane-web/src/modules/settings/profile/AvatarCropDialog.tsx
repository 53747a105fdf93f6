import { Slider } from 'antd';
import { IconButton, RotateIcon } from 'corvane-component';
import { useState } from 'react';
import Cropper, { type Area } from 'react-easy-crop';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsFormDialog, SettingsInline, useSettingsFeedback } from '../frame/index.ts';
import { cropAvatar } from './avatarImage.ts';

const Stage = styled.div`
  position: relative;
  height: 280px;
  margin-bottom: 12px;
  overflow: hidden;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundLayout};
`;

export function AvatarCropDialog({
  src,
  onOk,
  onCancel,
}: {
  src: string;
  onOk: (avatar: Blob) => Promise<unknown>;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { check } = useSettingsFeedback();
  const [crop, setCrop] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  const [rotation, setRotation] = useState(0);
  const [area, setArea] = useState<Area>();

  async function submit() {
    if (!area) return;
    const avatar = await cropAvatar(src, area, rotation);
    if (avatar.isOk()) await onOk(avatar.value);
    else check(avatar, 'setting.profile.avatar.unreadable');
  }

  return (
    <SettingsFormDialog
      title={t('setting.profile.avatar.crop')}
      okText={t('misctext.save')}
      okDisabled={!area}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <Stage>
        <Cropper
          image={src}
          aspect={1}
          cropShape="round"
          showGrid={false}
          cropperProps={{ role: 'application', 'aria-label': t('setting.profile.avatar.move') }}
          crop={crop}
          zoom={zoom}
          rotation={rotation}
          onCropChange={setCrop}
          onZoomChange={setZoom}
          onCropAreaChange={(_percentages, pixels) => setArea(pixels)}
        />
      </Stage>
      <SettingsInline>
        <Slider
          ariaLabelForHandle={t('setting.profile.avatar.zoom')}
          style={{ flex: 1 }}
          min={1}
          max={3}
          step={0.05}
          tooltip={{ open: false }}
          value={zoom}
          onChange={setZoom}
        />
        <IconButton
          title={t('misctext.rotate')}
          icon={<RotateIcon size={18} />}
          onClick={() => setRotation((rotation + 90) % 360)}
        />
      </SettingsInline>
    </SettingsFormDialog>
  );
}
