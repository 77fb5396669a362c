export { isOnline } from '../foundation/connection';
