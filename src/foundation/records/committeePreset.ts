/** A named set of models that answer one prompt together. */
export interface CommitteePreset {
  id: string;
  name: string;
  description: string;
  modelIds: string[];
  icon: string;
  isBuiltIn: boolean;
}
