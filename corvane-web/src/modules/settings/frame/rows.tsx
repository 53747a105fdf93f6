import { type CSSProperties, createContext, type ReactNode, useId } from 'react';
import { styled } from 'styled-components';

export const StandardFormItemWidth = 360;

/** Names and describes the control inside a row or field. */
export const ControlLabelContext = createContext<{
  'aria-labelledby'?: string;
  'aria-describedby'?: string;
  'aria-invalid'?: boolean;
}>({});

export const SettingsBlockTitleV2 = styled.h3`
  margin: 28px 0 4px;
  font-size: ${({ theme }) => theme.fontSizeML};
  font-weight: 600;
  line-height: 24px;

  &:first-child {
    margin-top: 0;
  }
`;

/** A paragraph that explains a page or a block. */
export const SettingsDescription = styled.p`
  max-width: 680px;
  margin: 0 0 16px;
  color: ${({ theme }) => theme.colorTextSecondary};
  line-height: 22px;
`;

/** Small print under a control or in a table cell. */
export const SettingsHint = styled.div`
  max-width: 560px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 18px;
`;

export const SettingsFieldError = styled(SettingsHint).attrs({ role: 'alert' })`
  color: ${({ theme }) => theme.colorTextError};
`;

/** Buttons or controls side by side. */
export const SettingsInline = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
`;

/** The buttons above a table. */
export const SettingsToolbar = styled(SettingsInline)`
  margin-bottom: 12px;
`;

const Row = styled.div<{ $hasDivider: boolean }>`
  display: grid;
  grid-template-columns: clamp(120px, 36%, 220px) minmax(0, 1fr);
  gap: 24px;
  padding: 12px 0;
  border-bottom: 1px solid
    ${({ theme, $hasDivider }) => ($hasDivider ? theme.colorLineLight : 'transparent')};

  > :first-child {
    padding: 5px 0;
    line-height: 22px;
  }

  /* A field needs the whole width of a narrow page to show its value. */
  @container settings-page (max-width: 440px) {
    &:has(> :last-child :is(.ant-select, .ant-input)) {
      grid-template-columns: minmax(0, 1fr);
      gap: 0;
    }
  }
`;

/** A click on it leaves the focus in the text that is being written. */
const Caption = styled.div`
  user-select: none;
`;

const Control = styled.div`
  display: grid;
  align-items: center;
  min-height: 32px;
  grid-template-columns: minmax(0, 1fr);
  overflow-wrap: anywhere;
`;

const Field = styled.div`
  display: grid;
  gap: 4px;
  grid-template-columns: minmax(0, 1fr);

  & + & {
    margin-top: 16px;
  }
`;

interface LabelledProps {
  label: ReactNode;
  /** Shown under the control. */
  description?: ReactNode;
  /** Replaces the description and marks the control as invalid. */
  error?: ReactNode;
  children?: ReactNode;
}

function LabelledControl({ label, description, error, children }: LabelledProps) {
  const id = useId();
  const noteId = error || description ? `${id}-note` : undefined;
  const Note = error ? SettingsFieldError : SettingsHint;
  const attributes = {
    'aria-labelledby': label ? id : undefined,
    'aria-describedby': noteId,
    'aria-invalid': error ? true : undefined,
  };
  return (
    <>
      <Caption id={id}>{label}</Caption>
      <div>
        <Control>
          <ControlLabelContext value={attributes}>{children}</ControlLabelContext>
        </Control>
        {noteId && (
          <Note id={noteId} style={{ marginTop: 4 }}>
            {error || description}
          </Note>
        )}
      </div>
    </>
  );
}

/** A row of a page: the label on the left, the control on the right. */
export function SettingsFormItemV2({
  showDivider,
  alignItems = 'start',
  ...labelled
}: LabelledProps & { showDivider?: boolean; alignItems?: CSSProperties['alignItems'] }) {
  return (
    <Row $hasDivider={showDivider !== false} style={{ alignItems }}>
      <LabelledControl {...labelled} />
    </Row>
  );
}

/** A field of a dialog: the label above the control. */
export function SettingsField(props: LabelledProps) {
  return (
    <Field>
      <LabelledControl {...props} />
    </Field>
  );
}

/** A small label after a name, such as "Primary". */
export const SettingsTag = styled.span`
  margin-inline-start: 8px;
  padding: 2px 6px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: ${({ theme }) => theme.colorBackgroundTagPrimary};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  white-space: nowrap;
`;

const statusColors = {
  normal: 'colorTextSecondary',
  success: 'colorTextSuccess',
  warning: 'colorTextWarn',
  error: 'colorTextError',
} as const;

export type StatusType = keyof typeof statusColors;

/** A status in words, in the colour of its kind. */
export const SettingsStatusText = styled.span<{ $type: StatusType }>`
  color: ${({ theme, $type }) => theme[statusColors[$type]]};
`;
