import { CorVaneTooltip, useIsDraggingOver } from 'corvane-component';
import { type HTMLAttributes, type ReactNode, type Ref, useState } from 'react';

const truncated = { display: 'block', overflow: 'hidden', textOverflow: 'ellipsis' };

export function RecipientStatusDescription(props: {
  addr: string;
  message: string;
  children: ReactNode;
}) {
  const [id] = useState(() => crypto.randomUUID());
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't sit inline in a chip.
    <span role="group" aria-label={props.addr} aria-describedby={id}>
      {props.children}
      <span id={id} hidden>
        {props.message}
      </span>
    </span>
  );
}

interface TooltipProps extends Omit<HTMLAttributes<HTMLElement>, 'title'> {
  ref?: Ref<HTMLSpanElement>;
  title: ReactNode;
  disabled?: boolean;
}

export function DoNotShowWhenDraggingOverTooltip({
  title,
  children,
  disabled,
  ...wrapperProps
}: TooltipProps) {
  const { elementProps, isDraggingOver } = useIsDraggingOver();
  const [isDragged, setIsDragged] = useState(false);
  const [isHovered, setIsHovered] = useState(false);
  if (disabled && isHovered) setIsHovered(false);
  return (
    <span
      {...wrapperProps}
      {...elementProps}
      style={truncated}
      onDragStartCapture={() => setIsDragged(true)}
      onDragEndCapture={() => setIsDragged(false)}
    >
      {isDraggingOver || isDragged ? (
        children
      ) : (
        <CorVaneTooltip
          title={title}
          placement="bottom"
          mouseEnterDelay={0.3}
          open={isHovered}
          onOpenChange={setIsHovered}
        >
          <span style={truncated}>{children}</span>
        </CorVaneTooltip>
      )}
    </span>
  );
}
