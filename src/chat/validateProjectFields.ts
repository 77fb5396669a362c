/*
 * Validates and tidies the text fields of a project, for a full form or a partial update alike,
 * since an absent field passes each check.
 */
import type { Project } from '../foundation/records/project';

export const PROJECT_NAME_MAX_LENGTH = 255;
export const PROJECT_TEXT_MAX_LENGTH = 20_000;

type ProjectFields = Partial<Pick<Project, 'name' | 'description' | 'instructions'>>;

/** Returns the fields as they should be stored. Throws with a message for the user. Lengths count code points. */
export function validateProjectFields<Fields extends ProjectFields>(fields: Fields): Fields {
  const { name, description, instructions } = fields;
  const trimmedName = name?.trim();
  if (trimmedName === '') throw new Error('Project name is required');
  if (isLonger(trimmedName, PROJECT_NAME_MAX_LENGTH)) throw new Error('Project name is too long');
  if (isLonger(description, PROJECT_TEXT_MAX_LENGTH)) throw new Error('Project description is too long');
  if (isLonger(instructions, PROJECT_TEXT_MAX_LENGTH)) throw new Error('Project instructions are too long');
  // Without a name, the same object comes back, so a partial update gains no `name` key that could
  // overwrite the stored one.
  return trimmedName === undefined ? fields : { ...fields, name: trimmedName };
}

function isLonger(text: string | null | undefined, limit: number): boolean {
  // Code points never outnumber UTF-16 units, so the costly spread runs only for long texts. 200
  // emoji of two units each have a `length` of 400 but still fit a limit of 255.
  return text != null && text.length > limit && [...text].length > limit;
}
