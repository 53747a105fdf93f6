/*
 * Tells the owner of a template in one line who can see and use it, with a button to change that.
 * The wording depends on the shape of the scope, which `getScopeShape` works out from the scope,
 * the owner and the id of the root department.
 */
import { LockLOutlinedIcon } from 'corvane-component';
import type { TemplateDetail } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { useAsyncResult } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getScopeShape, useQueryUserAndDeptInfo } from '../permission/scopes.ts';

/**
 * The keys are the shapes that `getScopeShape` returns; a new shape needs a text here.
 */
const textKeys = {
  everyone: 'template.all.people.can.see.and.use',
  owner: 'template.only.self.can.see.and.use',
  partial: 'template.partial.people.and.depts.can.see.and.use',
} as const;

const Line = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  height: 40px;
  padding: 0 24px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export function PermissionSummary(props: { template: TemplateDetail; onChange: () => void }) {
  const { scope, ownerUid } = props.template;
  const { t } = useTranslation();
  const { result: root } = useAsyncResult(useQueryUserAndDeptInfo().getRootDepartmentId);
  // Stays empty while the root department is loading, if loading it fails, or if the template has
  // no owner, because the shape can't be worked out then.
  if (!root?.isOk() || !ownerUid) return null;
  return (
    <Line>
      <LockLOutlinedIcon size={16} />
      {t(textKeys[getScopeShape(scope, ownerUid, root.value.id)])}
      <CorVaneButton type="link" size="small" onClick={props.onChange}>
        {t('template.change')}
      </CorVaneButton>
    </Line>
  );
}
