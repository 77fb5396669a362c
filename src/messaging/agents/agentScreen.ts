import { create } from 'zustand';

/** State of the Agents' pages that isn't in the Agents store. */
export const useAgentScreen = create<{ isCreating: boolean }>()(() => ({ isCreating: false }));
