export { AnswerText } from './AnswerText.tsx';
export { renderMarkdownToSanitizedHtml } from './renderMarkdownToSanitizedHtml.ts';
