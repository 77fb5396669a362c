// One chunk of the build, because the Community always needs all of it.
export { CommunityHeader } from './CommunityHeader';
export { CommunityPage } from './CommunityPage';
