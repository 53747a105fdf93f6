/*
 * Shows the template page under a header whose title is the tab bar. The selected tab and template
 * come in through props and no state is held here: a click on a tab or template goes out through
 * `onActiveTemplateChange`, and the view changes when the parent passes new values.
 */
import { Tabs } from 'antd';
import type { TemplateType } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Header } from '../pageParts.tsx';
import { type TemplateCommands, TemplateViewPage, typeTitleKeys } from './TemplateViewPage.tsx';

/**
 * The tabs serve as a switch alone. Their panels are hidden, because the page is rendered below
 * the header and not inside a tab.
 */
const HeaderTabs = styled(Tabs)`
  && .ant-tabs-nav {
    height: 56px;
    margin: 0;

    &::before {
      content: none;
    }
  }

  && [role='tabpanel'] {
    display: none;
  }
`;

interface OverallTemplateViewProps extends TemplateCommands {
  defaultActiveTabKey?: TemplateType;
  defaultActiveTemplateId?: string;
  onActiveTemplateChange: (tabKey: TemplateType, templateId?: string) => void;
  onClose: () => void;
}

export function OverallTemplateView(props: OverallTemplateViewProps) {
  // Despite its name, `defaultActiveTabKey` is read on each render, not just on the first.
  const { defaultActiveTabKey: type = 'personal', onActiveTemplateChange, onClose } = props;
  const { t } = useTranslation();
  const { enablePublicTemplateEntrance } = useFeatureSet();
  const types: TemplateType[] = enablePublicTemplateEntrance
    ? ['personal', 'public']
    : ['personal'];
  const tabs = (
    <HeaderTabs
      activeKey={type}
      items={types.map((key) => ({ key, label: t(typeTitleKeys[key]) }))}
      onChange={(key) => onActiveTemplateChange(key === 'personal' ? key : 'public')}
    />
  );
  // The `key` remounts the page when the type changes, so that search text and other state of one
  // tab don't carry over to the other.
  return (
    <>
      <Header title={tabs} onClose={onClose} />
      <TemplateViewPage
        key={type}
        {...props}
        type={type}
        defaultActiveTemplateId={props.defaultActiveTemplateId}
        onActiveTemplateChange={(id) => onActiveTemplateChange(type, id)}
        onCancel={onClose}
      />
    </>
  );
}
