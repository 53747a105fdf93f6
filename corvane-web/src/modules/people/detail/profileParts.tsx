import { twoLinesCss } from 'corvane-component';
import type { ParseKeys } from 'i18next';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import {
  CorVaneIconButtonGroup,
  type IconButtonGroupItem,
  MailAvatarV2,
  MailGroupAvatar,
} from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DescriptionList } from '../card/cardParts.tsx';
import { Hint } from '../tab/paneParts.tsx';

const Header = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr) auto;
  align-items: center;
  gap: 16px;
  user-select: text;

  h2,
  p {
    ${twoLinesCss}
  }
`;

export function ProfileHeader(props: {
  name: string;
  email?: string;
  subtitle?: string;
  isGroup?: boolean;
  actions: IconButtonGroupItem[];
}) {
  const { name, email, subtitle } = props;
  return (
    <Header>
      {props.isGroup ? (
        <MailGroupAvatar size="xl" />
      ) : (
        <MailAvatarV2 size="xl" displayName={name} displayEmail={email} />
      )}
      <div>
        <h2 title={name}>{name}</h2>
        {subtitle && <Hint title={subtitle}>{subtitle}</Hint>}
      </div>
      <CorVaneIconButtonGroup items={props.actions} />
    </Header>
  );
}

export const Section = styled.div`
  display: grid;
  justify-items: start;
  gap: 8px;
  padding-top: 16px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};

  && dl {
    grid-template-columns: 140px minmax(0, 1fr);
    gap: 8px 16px;
    font-size: ${({ theme }) => theme.fontSizeM};
  }

  && dd {
    justify-content: start;
    white-space: pre-line;
  }
`;

export interface InfoField {
  key: string;
  title: string;
  content: ReactNode;
}

export type FieldRow = readonly [key: string, title: ParseKeys, content: ReactNode];

/** Leaves out the fields without content. */
export function InfoFields(props: { rows: readonly FieldRow[]; extra?: readonly InfoField[] }) {
  const { t } = useTranslation();
  const fields = [
    ...props.rows.map(([key, title, content]) => ({ key, title: t(title), content })),
    ...(props.extra ?? []),
  ]
    .filter(({ content }) => content)
    .map(({ key, title, content }) => ({ key, label: title, value: content }));
  return (
    fields.length > 0 && (
      <Section>
        <DescriptionList fields={fields} />
      </Section>
    )
  );
}
