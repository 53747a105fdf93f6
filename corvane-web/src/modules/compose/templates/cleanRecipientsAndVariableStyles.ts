import { parseInertHtml } from 'corvane-utils/dom';
import { VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME as variableClass } from '#web/modules/editor/index.ts';

function removeVariableStyles(html: string): string {
  const { body } = parseInertHtml(html);
  const variables = body.querySelectorAll(`.${variableClass}`);
  for (const { classList } of variables) classList.remove(variableClass);
  return variables.length > 0 ? body.innerHTML : html;
}

/** Prepares a template for a mail merge, whose recipients come from its sheet alone. */
export function cleanRecipientsAndVariableStyles<Template extends { message: { body?: string } }>(
  template: Template,
): Template {
  const { body } = template.message;
  const cleaned = { body: body && removeVariableStyles(body), to: [], cc: [], bcc: [] };
  return { ...template, message: { ...template.message, ...cleaned } };
}
