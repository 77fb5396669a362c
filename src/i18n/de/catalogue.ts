/*
 * Joins the German strings of the separate feature modules into one flat catalogue, looked up by
 * dotted keys such as 'sidebar.search'. The modules shown here put their own prefix on their keys,
 * so the merged object needs no nesting and their entries don't overwrite one another. A union of
 * key types names the entries that may stay in English, and it goes to defineCatalogue as a type
 * argument, apart from the strings themselves. The type imports vanish at compile time, while the
 * module imports supply the real text.
 */
import { defineCatalogue, type KeysUnder } from '../defineCatalogue';
import type { MessagingInEnglish, NamesInEnglish } from '../leftToEnglish';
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

/** Keys that show their English text on purpose. The examples in the empty composer are among them. */
type LeftToEnglish = MessagingInEnglish | NamesInEnglish | KeysUnder<'chat.input.rotating'>;

/**
 * The first call takes just the type argument and the second takes the object. TypeScript can't
 * infer one type argument of a call while another is written out, so splitting the calls leaves
 * the object's own type open to inference. A new module needs both an import and a spread here, or
 * its strings don't reach the catalogue. Spread order matters only when two modules share a key:
 * if desktopZibbo also held 'desktop.update.later', its text would replace the one from desktop,
 * because it is spread later.
 */
export const catalogue = defineCatalogue<LeftToEnglish>()({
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
});
