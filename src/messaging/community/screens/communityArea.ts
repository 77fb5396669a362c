// One piece of the build: whoever opens the Community needs all of it.
export { CommunityHeader } from './CommunityHeader';
export { CommunityPage } from './CommunityPage';
