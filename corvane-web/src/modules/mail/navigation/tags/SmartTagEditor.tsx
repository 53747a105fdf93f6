/*
 * Edits a smart tag's name, colour and rule, and previews the mails that the rule matches. The
 * shown values are the initial ones overlaid with the user's edits, which are also backed up and
 * tracked as unsaved. Leaving a named tag without a rule requests one from the service. The main
 * button saves only once a matching run has started; before that, a click opens a popover that
 * proposes one. The caller's onSubmit does the saving and returns the function that closes the
 * editor.
 */
import { type GetRef, Input } from 'antd';
import { CorVaneButton, useRunningFn } from 'corvane-component';
import { useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { styled } from 'styled-components';
import { CorVaneModal, WithoutArrowPopover } from '#web/components/index.ts';
import {
  useCoreSDK,
  useFormBackup,
  useShowError,
  useTrackUnsavedEdits,
  useUnsavedEdits,
} from '#web/hooks/index.ts';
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

/**
 * The editor leaves saving to its caller, which is how one form serves both new and existing tags.
 */
export interface SmartTagEditorProps {
  title: string;
  okText: string;
  initial: SmartTagFields;
  /** Names the form for its backup. */
  formId: string;
  /** Resolves to what closes the editor, unless it has failed. */
  onSubmit: (
    fields: SmartTagFields,
    sampleMailIds: readonly string[],
  ) => Promise<(() => void) | undefined>;
  onCancel: () => void;
}

export function SmartTagEditorModalComponent(props: SmartTagEditorProps) {
  const { title, okText, formId, onSubmit, onCancel } = props;
  const { t } = useTranslation();
  const { requestClient } = useCoreSDK();
  const showError = useShowError();
  const ruleId = useId();
  const ruleInput = useRef<GetRef<typeof Input.TextArea>>(null);
  // Kept from the first render, so a later change of the prop neither alters the form nor shifts
  // the baseline for unsaved edits.
  const [initial] = useState(props.initial);
  // Holds only the fields that have been changed. With an initial name "Bills" in red and the edit
  // { name: 'Trips' }, the form shows "Trips" in red.
  const [edited, setEdited] = useState<Partial<SmartTagFields>>({});
  const {
    name: tagName,
    color: tagColor,
    aiDescription: ruleDescription,
  } = { ...initial, ...edited };
  // Merges into the current state instead of the rendered one, so two edits before the next render
  // both survive.
  const edit = (fields: Partial<SmartTagFields>) =>
    setEdited((current) => ({ ...current, ...fields }));
  const edits = useUnsavedEdits();
  /** The service's, which gives way to one that the user typed before a sudden end. */
  const writtenRule = useRef<string>(undefined);
  useFormBackup({
    id: formId,
    edits,
    readContent: () => edited,
    values: edited,
    restore: (kept) =>
      setEdited((current) => {
        const { aiDescription, ...others } = current;
        // The later spread wins in the result: current values, then the backup, then what was
        // typed in this session. A rule that is still the service's text is left out of the last
        // step, so a backed-up rule replaces it, while one typed since opening stays.
        const typed = aiDescription === writtenRule.current ? others : current;
        return { ...current, ...kept, ...typed };
      }),
  });
  const [isProposalOpen, setIsProposalOpen] = useState(false);
  const { matching, startMatching } = useRuleMatching();
  // A user who empties a written rule doesn't want the same one again.
  const lastRewrittenName = useRef<string>(undefined);
  // The trimmed values are used for requests, saving and the enabled state of the buttons, while
  // the inputs keep the spaces that the user types.
  const name = tagName.trim();
  const aiDescription = ruleDescription.trim();

  /** Keeps a rule that the user has typed meanwhile. */
  function replaceRule(replaced: string, written: string) {
    writtenRule.current = written;
    const field = ruleInput.current?.resizableTextArea?.textArea;
    // Has to be read before the update below, after which the field already holds the written
    // rule.
    const shown = field?.value;
    // The update must reach the DOM at once, or select() below would act on the old text.
    flushSync(() =>
      setEdited((current) => {
        // An untouched rule is missing from the edits, so the initial value has to be merged in
        // before comparing.
        const { aiDescription } = { ...initial, ...current };
        // If the request started from an empty rule and the user has typed "invoices" since, the
        // two differ and "invoices" stays.
        return aiDescription === replaced ? { ...current, aiDescription: written } : current;
      }),
    );
    // A user who is about to type replaces the written rule, instead of adding to it.
    if (field === document.activeElement && shown === '') field?.select();
  }

  const [isWritingRule, onOptimizeRule] = useRunningFn(async () => {
    // Set before the request, so leaving the name field again doesn't send a second one for the
    // same name, even after a failure. The button ignores this mark.
    lastRewrittenName.current = name;
    const result = await requestClient.request('NavigateWriteSmartTagRule', { name });
    if (result.isErr()) return showError(result.value, 'misctext.operate.fail');
    // ruleDescription is the value from the render in which the request began, which lets
    // replaceRule notice later typing.
    replaceRule(ruleDescription, result.value.description);
  });
  // Both the cancel button and the modal's own close control come through here, so unsaved edits
  // are asked about either way.
  const cancel = () => void edits.confirmLeave(onCancel);

  // Passes on the samples found so far, even if matching is still running. Without a closing
  // function the form stays open with its edits intact. Otherwise the edits are cleared first, so
  // that closing happens with none left to guard.
  const [isSaving, handleSubmit] = useRunningFn(async () => {
    const end = await onSubmit(
      { name, color: tagColor, aiDescription },
      matching.mails.map(({ mailId }) => mailId),
    );
    if (!end) return;
    edits.clear();
    end();
  });
  // Compares the untrimmed texts with the starting values, so undoing a change by hand counts as
  // no edit, while an added space counts as one.
  const hasEdits =
    tagName !== initial.name ||
    tagColor !== initial.color ||
    ruleDescription !== initial.aiDescription;
  useTrackUnsavedEdits(hasEdits, { isSaving, ownEdits: edits });

  function handleNameBlur() {
    // Leaving "Bills" with an empty rule requests one. Clearing that rule and leaving "Bills"
    // again does nothing, but renaming the tag to "Trips" requests a new one.
    if (name && !aiDescription && lastRewrittenName.current !== name) void onOptimizeRule();
  }

  // Shared by the proposal, the link above the samples and the retry button. Each starts a fresh
  // run with the rule as it stands now.
  function onStartMatching() {
    setIsProposalOpen(false);
    void startMatching(aiDescription);
  }

  // Content of the popover on the main button. Once a run has started, onOpenChange refuses to
  // open it and the same click saves instead.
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
      onCancel={cancel}
    >
      <TagEditInput
        ai
        name={tagName}
        color={tagColor}
        onNameChange={(name) => edit({ name })}
        onColorChange={(color) => edit({ color })}
        onBlur={handleNameBlur}
      />
      <FieldTitle>
        <label htmlFor={ruleId}>{t('mail.tag.smart.rule')}</label>
        <LinkButton disabled={!name || isWritingRule} onClick={() => void onOptimizeRule()}>
          {t('mail.tag.smart.rule.write')}
        </LinkButton>
      </FieldTitle>
      <Input.TextArea
        ref={ruleInput}
        id={ruleId}
        rows={2}
        style={{ resize: 'none' }}
        value={ruleDescription}
        maxLength={MaxRuleLength}
        placeholder={t('mail.tag.smart.rule.placeholder')}
        onPressEnter={(event) => {
          // With 20 characters, a selection from 0 to 20 stops the key, whereas one from 5 to 20
          // still takes the line break.
          const { selectionStart, selectionEnd, value } = event.currentTarget;
          // It would replace a rule that has just been written by an empty line.
          if (value && selectionEnd - selectionStart === value.length) event.preventDefault();
        }}
        onChange={({ target }) => edit({ aiDescription: target.value })}
      />
      <FieldTitle>
        <span>{t('mail.tag.matching.emails')}</span>
        <LinkButton disabled={!aiDescription} onClick={onStartMatching}>
          {t('mail.tag.matching.start')}
        </LinkButton>
      </FieldTitle>
      <Samples>
        <SampleMails
          matching={matching}
          tagName={tagName}
          tagColor={tagColor}
          onStartMatching={onStartMatching}
        />
      </Samples>
      <DialogButtons>
        <CorVaneButton onClick={cancel}>{t('misctext.cancel')}</CorVaneButton>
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
