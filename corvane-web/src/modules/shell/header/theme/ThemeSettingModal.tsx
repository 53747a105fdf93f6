/*
 * Lets the user try themes before saving one. A choice goes into the shared preview, and the
 * themeId read back from the theme service is both what the chooser marks and what gets saved.
 * Save stays disabled until there is a preview.
 */
import { useRunningFn } from 'corvane-component';
import { useEffect } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  ThemeIdGroupOne,
  ThemeIdGroupTwo,
  usePreviewThemeId,
  useThemeId,
} from '#web/service/theme/index.ts';
import { ThemeChooser } from './ThemeChooser.tsx';

/** Previews the chosen theme on the whole window until it is saved or dropped. */
export function ThemeSettingModal({ onFinish }: { onFinish: () => void }) {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { themeId } = useThemeId();
  const { previewThemeId, updatePreviewThemeId } = usePreviewThemeId();

  // Drops the preview when the dialog unmounts, whether after saving or cancelling. The cleanup
  // would also run if updatePreviewThemeId changed its identity, so a new function on each render
  // would undo the user's choice.
  useEffect(() => () => updatePreviewThemeId(undefined), [updatePreviewThemeId]);

  const [isSaving, save] = useRunningFn(async () => {
    const saved = await globalConfigSDK.updateUserSettingAsync({ themeV5: themeId });
    // After a failure the dialog stays open and the preview stays in place, so the user can try
    // again.
    if (saved.isErr()) return showError(saved.value, 'setting.failedToSaveMsg');
    void message.success(t('setting.successToSaveMsg'));
    onFinish();
  });

  return (
    <CorVaneModal
      open
      size="L"
      titleOption={{ title: t('setting.theme.menu.title'), closable: true }}
      okText={t('misctext.save')}
      okButtonProps={{ disabled: !previewThemeId, loading: isSaving }}
      onOk={save}
      onCancel={onFinish}
    >
      <ThemeChooser
        groups={[
          { title: t('setting.theme.group.colors'), themeIds: ThemeIdGroupOne },
          { title: t('setting.theme.group.pictures'), themeIds: ThemeIdGroupTwo },
        ]}
        value={themeId}
        onChange={updatePreviewThemeId}
      />
    </CorVaneModal>
  );
}
