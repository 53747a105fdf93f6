import { CorVaneCheckbox } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsControlGroup,
  SettingsHint,
  SettingsInline,
  SettingsRadioGroup,
} from '../frame/index.ts';
import {
  type AllowedScopes,
  chooseSendRelationship,
  type PermissionChoice,
} from './permissionChoice.ts';
import { getSendPermissionLabelKey, type SendRelationship } from './permissions.ts';

const Indented = styled.div`
  display: grid;
  gap: 8px;
  margin: 0 0 8px 24px;
`;

const sendRelationships = ['SEND_AS', 'SEND_ON_BEHALF'] as const;

export function DelegatePermissionInput({
  value,
  onChange,
  ...allowed
}: AllowedScopes & { value: PermissionChoice; onChange: (choice: PermissionChoice) => void }) {
  const { t } = useTranslation();
  const { sendEnabled, relationships, sendMimeType } = value;
  const sendRight = sendRelationships.find((relationship) => relationships.includes(relationship));
  const sendRights = relationships.filter((relationship) => relationship !== 'LOGIN');

  const renderScope = (scope: keyof typeof sendMimeType, isAllowed: boolean) => (
    <CorVaneCheckbox
      checked={sendMimeType[scope]}
      // A scope that is no longer allowed can still be taken away.
      disabled={!isAllowed && !sendMimeType[scope]}
      onChange={({ target }) =>
        onChange({ ...value, sendMimeType: { ...sendMimeType, [scope]: target.checked } })
      }
    >
      {t(`setting.delegation.scope.${scope}`)}
    </CorVaneCheckbox>
  );

  return (
    <SettingsControlGroup>
      <CorVaneCheckbox
        checked={sendEnabled}
        onChange={({ target }) => onChange({ ...value, sendEnabled: target.checked })}
      >
        {t('setting.delegation.send')}
      </CorVaneCheckbox>
      {sendEnabled && (
        <Indented>
          <SettingsRadioGroup<SendRelationship>
            aria-label={t('setting.delegation.send')}
            options={[
              { value: 'SEND_ON_BEHALF', label: t(getSendPermissionLabelKey('sendOnBehalf')) },
              { value: 'SEND_AS', label: t(getSendPermissionLabelKey('sendAs')) },
            ]}
            value={sendRight}
            onChange={(chosen) => onChange(chooseSendRelationship(value, chosen, allowed))}
          />
          {sendRight && (
            <>
              <SettingsHint>{t(`setting.delegation.send.${sendRight}`)}</SettingsHint>
              <SettingsInline style={{ gap: 16 }}>
                {renderScope('email', allowed.allowEmail)}
                {renderScope('calendar', allowed.allowCalendar)}
              </SettingsInline>
            </>
          )}
        </Indented>
      )}
      <CorVaneCheckbox
        checked={relationships.includes('LOGIN')}
        onChange={({ target }) =>
          onChange({
            ...value,
            relationships: target.checked ? [...sendRights, 'LOGIN'] : sendRights,
          })
        }
      >
        {t('setting.accountAndSecurity.proxyAccess.dataPermission.login')}
      </CorVaneCheckbox>
    </SettingsControlGroup>
  );
}
