export const ASSOCIATETYPE = {
  INCLUDES: 'includes',
  EQUAL: 'equal',
  NOTNULL: 'notNull',
} as const;

/** Makes a question depend on the answer to another one. */
export interface QuestionRule {
  relyId: string | number;
  associateType: string;
  /** Scores, or the indexes of tags. */
  options?: readonly unknown[];
}

export interface Question {
  id: string | number;
  name: string;
  /** The answer so far: a number, or the chosen tags. */
  score?: unknown;
  logicRules?: readonly QuestionRule[];
  required?: boolean | 'condition';
  requiredRules?: readonly QuestionRule[];
}

const ratings: ReadonlySet<string> = new Set(['satisfaction', 'nps', 'ces', 'rating']);

/** Whether the values are the same; a number equals its decimal text. */
function isSame(a: unknown, b: unknown): boolean {
  const [first, second] = [a, b].map((value) => (typeof value === 'number' ? `${value}` : value));
  return first !== undefined && first === second;
}

function holdsForRating({ associateType, options }: QuestionRule, score: unknown): boolean {
  switch (associateType) {
    case ASSOCIATETYPE.INCLUDES:
      return options?.includes(score) ?? false;
    case ASSOCIATETYPE.EQUAL:
      return isSame(score, options?.[0]);
    case ASSOCIATETYPE.NOTNULL:
      return Boolean(score);
    default:
      return false;
  }
}

function holdsForTags({ associateType, options }: QuestionRule, score: unknown): boolean {
  const chosen: unknown[] = Array.isArray(score) ? score.map((tag) => tag?.index) : [];
  switch (associateType) {
    case ASSOCIATETYPE.INCLUDES:
      return options?.some((option) => chosen.includes(option)) ?? false;
    case ASSOCIATETYPE.EQUAL:
      return (
        options?.length === chosen.length && options.every((option) => chosen.includes(option))
      );
    case ASSOCIATETYPE.NOTNULL:
      return chosen.length > 0;
    default:
      return false;
  }
}

const holdAll = (rules: readonly QuestionRule[], questions: readonly Question[]): boolean =>
  rules.every((rule) => {
    const question = questions.find(({ id }) => isSame(id, rule.relyId));
    if (!question) return false;
    if (ratings.has(question.name)) return holdsForRating(rule, question.score);
    return question.name === 'tags' && holdsForTags(rule, question.score);
  });

/** The ids of the questions that the answers so far let appear. */
export const setLogicRules = (questions: readonly Question[]): Question['id'][] =>
  questions.filter(({ logicRules = [] }) => holdAll(logicRules, questions)).map(({ id }) => id);

/** The questions, with what the answers so far make of each conditional `required`. */
export const setRequireLogicRules = (questions: readonly Question[]): Question[] =>
  questions.map((question) => {
    const { required, requiredRules = [] } = question;
    if (required !== 'condition') return { ...question };
    return { ...question, required: requiredRules.length > 0 && holdAll(requiredRules, questions) };
  });
