import { cutText } from '../../foundation/text/cutText';

const MIN_LENGTH = 4;
const MAX_LENGTH = 160;

/** Bullets and list numbers. A number without a dot or a bracket belongs to the fact, as in "30 years old". */
const LIST_MARKS = /^(?:[-*•]\s*|\d+[.)]\s+)+/;

const SENSITIVE_WORDS = [
  'password',
  'api key',
  'secret key',
  'private key',
  'access token',
  'refresh token',
  'ssh key',
  'seed phrase',
  'mnemonic',
  'social security',
  'ssn',
  '信用卡',
  '银行卡',
  '密码',
  '令牌',
  '密钥',
  '私钥',
];

const SECRET_FORMS = [/[sp]k_[a-z\d]{16}/i, /AIza[\w-]{20}/, /ghp_[a-z\d]{20}/i];
const LONG_RANDOM_TEXT = /[a-z\d+/_-]{32}/i;

/** Returns one short line without list marks, or null if the text is too short or may contain a secret. */
export function cleanExtractedMemoryContent(text: string): string | null {
  const content = text.replace(/\s+/g, ' ').trim().replace(LIST_MARKS, '');
  if (content.length < MIN_LENGTH || isSensitiveMemoryText(content)) return null;
  return content.length > MAX_LENGTH ? `${cutText(content, MAX_LENGTH).trimEnd()}…` : content;
}

export function isSensitiveMemoryText(text: string): boolean {
  const lowerCase = text.toLowerCase();
  return (
    SENSITIVE_WORDS.some((word) => lowerCase.includes(word)) ||
    SECRET_FORMS.some((form) => form.test(text)) ||
    (LONG_RANDOM_TEXT.test(text) && /\d/.test(text))
  );
}
