/*
 * Shows buttons for today, back and next, the label, and one button per view. It keeps no state:
 * clicks are passed on as an action or a view name, and the new label and pressed button arrive
 * with the next props.
 */
import { CorVaneButton } from 'corvane-component';
import { styled } from 'styled-components';
import { Navigate } from './constants.ts';
import type { ToolbarProps } from './types.ts';
import { isBuiltInView } from './views.ts';

const Bar = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  padding: 12px;
`;

/**
 * It takes up the free width, which pushes the view buttons to the far end.
 */
const Label = styled.span`
  flex: 1;
  font-size: var(--dt-font-size-l);
  font-weight: 600;
`;

/** The plain toolbar for owners that bring none of their own. */
export function Toolbar({ label, view, views, localizer, onNavigate, onView }: ToolbarProps) {
  // Built-in views are named by these messages; an owner's own view shows its plain name.
  const { messages } = localizer;
  return (
    <Bar className="vsg-toolbar">
      <CorVaneButton onClick={() => onNavigate(Navigate.TODAY)}>{messages.today}</CorVaneButton>
      <CorVaneButton onClick={() => onNavigate(Navigate.PREVIOUS)}>
        {messages.previous}
      </CorVaneButton>
      <CorVaneButton onClick={() => onNavigate(Navigate.NEXT)}>{messages.next}</CorVaneButton>
      <Label>{label}</Label>
      {views.map((name) => (
        <CorVaneButton
          key={name}
          type={name === view ? 'default' : 'text'}
          aria-pressed={name === view}
          onClick={() => onView(name)}
        >
          {isBuiltInView(name) ? messages[name] : name}
        </CorVaneButton>
      ))}
    </Bar>
  );
}
