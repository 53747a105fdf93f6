import { CorVaneButton, CorVaneCheckbox } from 'corvane-component';
import type { ImportantMailInfo } from 'corvane-request-routes';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneSwitch } from '#web/components/index.ts';
import { useIsOrgDirectoryEnable } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../../shared/DialogButtons.ts';

const conditions = ['fromVipContacts', 'fromManager', 'onlyToMe', 'highPriority'] as const;

const SwitchLine = styled.label`
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 16px;
  margin-bottom: 12px;
  font-weight: 500;
`;

const Conditions = styled.div`
  display: grid;
  justify-items: start;
  gap: 12px;
`;

interface ImportantMailFormProps {
  info: ImportantMailInfo;
  isSaving: boolean;
  onSave: (info: ImportantMailInfo) => unknown;
  onCancel: () => void;
  children?: ReactNode;
}

export function ImportantMailForm(props: ImportantMailFormProps) {
  const { t } = useTranslation();
  const hasDirectory = useIsOrgDirectoryEnable();
  const [values, setValues] = useState(props.info);
  return (
    <>
      <SwitchLine>
        {t('mail.importantMailRules.enabled')}
        <CorVaneSwitch
          checked={values.enabled}
          onChange={(enabled) => setValues({ ...values, enabled })}
        />
      </SwitchLine>
      <Conditions>
        {conditions
          .filter((condition) => hasDirectory || condition !== 'fromManager')
          .map((condition) => (
            <CorVaneCheckbox
              key={condition}
              checked={values[condition]}
              disabled={!values.enabled}
              onChange={({ target }) => setValues({ ...values, [condition]: target.checked })}
            >
              {t(`mail.importantMailRules.${condition}`)}
            </CorVaneCheckbox>
          ))}
      </Conditions>
      {props.children}
      <DialogButtons>
        <CorVaneButton onClick={props.onCancel}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton type="primary" loading={props.isSaving} onClick={() => props.onSave(values)}>
          {t('misctext.save')}
        </CorVaneButton>
      </DialogButtons>
    </>
  );
}
