import { create } from 'zustand';

/** What the Agents' pages show besides the store's records. */
export const useAgentScreen = create<{ isCreating: boolean }>()(() => ({ isCreating: false }));
