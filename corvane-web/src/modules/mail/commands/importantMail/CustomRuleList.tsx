import { textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { ErrorResult, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { CustomRuleResource } from '#web/service/contributions/index.ts';
import { LinkButton } from '../../shared/LinkButton.ts';

const Section = styled.section`
  margin-top: 16px;
  padding-top: 8px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

const Row = styled.div`
  display: flex;
  align-items: center;
  gap: 16px;
  height: 32px;

  > :first-child {
    ${textEllipsisCss}
    flex: 1;
  }
`;

const Hint = styled.div`
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export function CustomRuleList(resource: CustomRuleResource) {
  const { isLoading, error, reload, rules, actionLabel, onAdd } = resource;
  const { t } = useTranslation();

  function renderRules() {
    if (error) return <ErrorResult noImage errorCode={error.code} reload={reload} />;
    if (isLoading) return <SpinLoading size="small" style={{ height: 32 }} />;
    if (rules.length === 0) return <Hint>{t('mail.importantMailRules.custom.empty')}</Hint>;
    return rules.map(({ id, name, onEdit }) => (
      <Row key={id}>
        <span title={name}>{name}</span>
        <LinkButton aria-description={name} onClick={onEdit}>
          {actionLabel}
        </LinkButton>
      </Row>
    ));
  }

  return (
    <Section>
      <Row>
        <span style={{ fontWeight: 500 }}>{t('mail.importantMailRules.custom')}</span>
        <LinkButton onClick={onAdd}>{t('mail.importantMailRules.custom.add')}</LinkButton>
      </Row>
      {renderRules()}
    </Section>
  );
}
