import { useId } from 'react';
import { styled } from 'styled-components';
import { CorVaneSwitch } from '#web/components/index.ts';
import { useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorProofreadingSettingsChanges } from '../settings/editorProofreadingSettings.ts';
import type { useComposeEditorProofreadingSettings } from '../settings/useComposeEditorProofreadingSettings.ts';

const Rows = styled.div`
  display: grid;
  gap: 16px;
  padding: 16px 12px;
`;

const Row = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 8px;
`;

type Settings = ReturnType<typeof useComposeEditorProofreadingSettings>;

/** The user's preferences, which take effect at once. */
export function ProofreadingSwitches({ settings }: { settings: Settings }) {
  const { t } = useTranslation();
  const id = useId();
  const showError = useShowError();
  const { grammarChecker, clarityChecker } = settings;

  async function update(changes: EditorProofreadingSettingsChanges) {
    const result = await settings.updateEditorProofreadingSettings(changes);
    if (result.isErr()) showError(result.value, 'setting.failedToSaveMsg');
  }
  const rows = [
    {
      key: 'grammarSetting',
      isOn: grammarChecker.enabled,
      change: (enabled: boolean) => update({ grammarChecker: { enabled } }),
    },
    {
      key: 'claritySetting',
      isOn: clarityChecker.enabled,
      change: (enabled: boolean) => update({ clarityChecker: { enabled } }),
    },
    {
      key: 'autoCorrectSetting',
      isOn: grammarChecker.autoCorrect,
      change: (autoCorrect: boolean) => update({ grammarChecker: { autoCorrect } }),
    },
  ] as const;
  return (
    <Rows>
      {rows.map(({ key, isOn, change }) => (
        <Row key={key}>
          <span id={`${id}${key}`}>{t(`editor.rooster.proofreading.${key}`)}</span>
          <CorVaneSwitch aria-labelledby={`${id}${key}`} checked={isOn} onChange={change} />
        </Row>
      ))}
    </Rows>
  );
}
