/*
 * Merges the text objects of the family files into one flat object, from which the type of all
 * valid keys is then derived. A new family file needs both an import and a spread here, otherwise
 * its texts are missing at runtime and its keys don't exist for the compiler. Spreads run from top
 * to bottom, so a key that stands in two families would keep the text of the later one, with no
 * error from the spread itself. The catalogue test finds both cases: it collects the keys of the
 * files on disk, where a doubled key counts twice, and compares them with the merged keys, where
 * it counts once.
 */
import { artifact } from './artifact';
import { auth } from './auth';
import { banner } from './banner';
import { chat } from './chat';
import { committee } from './committee';
import { common } from './common';
import { community } from './community';
import { connectors } from './connectors';
import { conversation } from './conversation';
import { datetime } from './datetime';
import { desktop } from './desktop';
import { desktopZibbo } from './desktopZibbo';
import { harrowFin } from './harrowFin';
import { image } from './image';
import { info } from './info';
import { infoPanel } from './infoPanel';
import { library } from './library';
import { mention } from './mention';
import { messages } from './messages';
import { messagesAgent } from './messagesAgent';
import { messagesCompose } from './messagesCompose';
import { messagesInteraction } from './messagesInteraction';
import { messagesPrototype } from './messagesPrototype';
import { modelDesc } from './modelDesc';
import { modelProfile } from './modelProfile';
import { modelSelector } from './modelSelector';
import { notebook } from './notebook';
import { notes } from './notes';
import { notification } from './notification';
import { onboarding } from './onboarding';
import { pagination } from './pagination';
import { pastedContent } from './pastedContent';
import { profile } from './profile';
import { project } from './project';
import { quickAsk } from './quickAsk';
import { reading } from './reading';
import { rightPanel } from './rightPanel';
import { screenshot } from './screenshot';
import { search } from './search';
import { settings } from './settings';
import { shell } from './shell';
import { shortcuts } from './shortcuts';
import { sidebar } from './sidebar';
import { slash } from './slash';
import { thinking } from './thinking';
import { toolInput } from './toolInput';
import { toolResult } from './toolResult';
import { upload } from './upload';
import { voice } from './voice';
import { web } from './web';
import { webLibrary } from './webLibrary';
import { webSearch } from './webSearch';
import { welcome } from './welcome';

/** Every text of the interface in English, the language that all others fall back to. */
export const EN_TRANSLATIONS = {
  ...artifact,
  ...auth,
  ...banner,
  ...chat,
  ...committee,
  ...common,
  ...community,
  ...connectors,
  ...conversation,
  ...datetime,
  ...desktop,
  ...desktopZibbo,
  ...harrowFin,
  ...image,
  ...info,
  ...infoPanel,
  ...library,
  ...mention,
  ...messages,
  ...messagesAgent,
  ...messagesCompose,
  ...messagesInteraction,
  ...messagesPrototype,
  ...modelDesc,
  ...modelProfile,
  ...modelSelector,
  ...notebook,
  ...notes,
  ...notification,
  ...onboarding,
  ...pagination,
  ...pastedContent,
  ...profile,
  ...project,
  ...quickAsk,
  ...reading,
  ...rightPanel,
  ...screenshot,
  ...search,
  ...settings,
  ...shell,
  ...shortcuts,
  ...sidebar,
  ...slash,
  ...thinking,
  ...toolInput,
  ...toolResult,
  ...upload,
  ...voice,
  ...web,
  ...webLibrary,
  ...webSearch,
  ...welcome,
};

/**
 * The union of all literal keys above, so it follows the family files without a list of its own.
 * Adding a key to a family widens it, and a language checked by `defineCatalogue` then stops
 * compiling until it translates the key or names it in `LeftToEnglish`. Removing or renaming a key
 * turns its old translations into unknown keys, which don't compile either.
 */
export type TranslationKey = keyof typeof EN_TRANSLATIONS;
