import { communityRoutes } from './community/routes';
import { connectorPages, connectorRoutes } from './connectors';
import { conversationRoutes } from './conversations';
import { fileRoutes } from './files';
import { type AccountRoute, ApiFailure, type PublicRoute } from './http';
import { memoryRoutes } from './memories';
import { messagingRoutes } from './messaging/routes';
import { listModels } from './models';
import { notebookRoutes } from './notebooks';
import { passwordPages } from './passwordResets';
import { pictureRoutes } from './pictures';
import { profileRoutes } from './profile';
import { projectRoutes } from './projects';
import { sharedPages, shareRoutes } from './shares';
import { syncRoutes } from './syncRoutes';

/** All requests of a signed-in account except the event streams. Each returns the `data` of its response. */
export const accountRoutes: Record<string, AccountRoute> = {
  ...profileRoutes,
  ...syncRoutes,
  ...projectRoutes,
  ...fileRoutes,
  ...messagingRoutes,
  ...notebookRoutes,
  ...shareRoutes,
  ...communityRoutes,
  ...connectorRoutes,
  ...conversationRoutes,
  ...memoryRoutes,
  ...pictureRoutes,

  'GET /v1/models': () => ({ models: listModels() }),

  'POST /v1/audio/transcriptions': () => {
    throw new ApiFailure(503, 'TRANSCRIPTION_NOT_CONFIGURED', 'The local cloud cannot listen');
  },
};

/** Pages that the system's browser opens without a sign-in. */
export const publicRoutes: Record<string, PublicRoute> = { ...sharedPages, ...connectorPages, ...passwordPages };
