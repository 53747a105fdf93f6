import { Input } from 'antd';
import { CorVaneButton, useRunningFn } from 'corvane-component';
import { useId, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal, WithoutArrowPopover } from '#web/components/index.ts';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../../shared/DialogButtons.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { SampleMails } from './SampleMails.tsx';
import { TagEditInput } from './TagEditInput.tsx';
import { useRuleMatching } from './useRuleMatching.ts';

const MaxRuleLength = 500;

const FieldTitle = styled.div`
  display: flex;
  justify-content: space-between;
  margin: 16px 0 6px;

  > :first-child {
    font-weight: 500;
  }

  button:disabled {
    color: ${({ theme }) => theme.colorTextDisabled};
    text-decoration: none;
  }
`;

const Samples = styled.div`
  height: 260px;
  overflow-y: auto;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
`;

interface SmartTagFields {
  name: string;
  color: string;
  aiDescription: string;
}

export interface SmartTagEditorProps {
  title: string;
  okText: string;
  initial: SmartTagFields;
  onSubmit: (fields: SmartTagFields, sampleMailIds: readonly string[]) => Promise<void>;
  onCancel: () => void;
}

export function SmartTagEditorModalComponent(props: SmartTagEditorProps) {
  const { title, okText, initial, onSubmit, onCancel } = props;
  const { t } = useTranslation();
  const { requestClient } = useCoreSDK();
  const showError = useShowError();
  const ruleId = useId();
  const [tagName, setTagName] = useState(initial.name);
  const [tagColor, setTagColor] = useState(initial.color);
  const [ruleDescription, setRuleDescription] = useState(initial.aiDescription);
  const [isProposalOpen, setIsProposalOpen] = useState(false);
  const { matching, startMatching } = useRuleMatching();
  // A user who empties a written rule doesn't want the same one again.
  const lastRewrittenName = useRef<string>(undefined);
  const name = tagName.trim();
  const aiDescription = ruleDescription.trim();

  const [isWritingRule, onOptimizeRule] = useRunningFn(async () => {
    lastRewrittenName.current = name;
    const result = await requestClient.request('NavigateWriteSmartTagRule', { name });
    if (result.isErr()) return showError(result.value, 'misctext.operate.fail');
    setRuleDescription((typed) => (typed === ruleDescription ? result.value.description : typed));
  });
  const [isSaving, handleSubmit] = useRunningFn(() =>
    onSubmit(
      { name, color: tagColor, aiDescription },
      matching.mails.map(({ mailId }) => mailId),
    ),
  );

  function handleNameBlur() {
    if (name && !aiDescription && lastRewrittenName.current !== name) void onOptimizeRule();
  }

  function onStartMatching() {
    setIsProposalOpen(false);
    void startMatching(aiDescription);
  }

  const proposal = (
    <div style={{ width: 240, padding: 12 }}>
      {t('mail.tag.matching.proposal')}
      <DialogButtons style={{ marginTop: 8 }}>
        <CorVaneButton size="small" onClick={onStartMatching}>
          {t('mail.tag.matching.start')}
        </CorVaneButton>
      </DialogButtons>
    </div>
  );

  return (
    <CorVaneModal
      open
      hideFooter
      titleOption={{ title, closable: true }}
      okButtonProps={{ loading: isSaving }}
      onCancel={onCancel}
    >
      <TagEditInput
        ai
        name={tagName}
        color={tagColor}
        onNameChange={setTagName}
        onColorChange={setTagColor}
        onBlur={handleNameBlur}
      />
      <FieldTitle>
        <label htmlFor={ruleId}>{t('mail.tag.smart.rule')}</label>
        <LinkButton disabled={!name || isWritingRule} onClick={() => void onOptimizeRule()}>
          {t('mail.tag.smart.rule.write')}
        </LinkButton>
      </FieldTitle>
      <Input.TextArea
        id={ruleId}
        rows={2}
        style={{ resize: 'none' }}
        value={ruleDescription}
        maxLength={MaxRuleLength}
        placeholder={t('mail.tag.smart.rule.placeholder')}
        onChange={({ target }) => setRuleDescription(target.value)}
      />
      <FieldTitle>
        <span>{t('mail.tag.matching.emails')}</span>
        <LinkButton disabled={!aiDescription} onClick={onStartMatching}>
          {t('mail.tag.matching.start')}
        </LinkButton>
      </FieldTitle>
      <Samples>
        <SampleMails {...{ matching, tagName, tagColor, onStartMatching }} />
      </Samples>
      <DialogButtons>
        <CorVaneButton onClick={onCancel}>{t('misctext.cancel')}</CorVaneButton>
        <WithoutArrowPopover
          trigger="click"
          placement="topRight"
          align={{ offset: [0, -8] }}
          open={isProposalOpen}
          onOpenChange={(isOpen) => setIsProposalOpen(isOpen && !matching.hasStartedMatching)}
          content={proposal}
        >
          <CorVaneButton
            type="primary"
            disabled={!name || !aiDescription}
            loading={isSaving}
            onClick={() => matching.hasStartedMatching && void handleSubmit()}
          >
            {okText}
          </CorVaneButton>
        </WithoutArrowPopover>
      </DialogButtons>
    </CorVaneModal>
  );
}
