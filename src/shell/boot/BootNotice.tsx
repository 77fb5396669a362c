import type { ReactNode } from 'react';
import { ZibboMascotIcon } from '../../chat/models/ZibboMascotIcon';
import { ToastHost } from '../ToastHost';
import './BootNotice.css';

interface BootNoticeProps {
  /** "alert" interrupts a screen reader, "status" waits until it has finished speaking. */
  role: 'alert' | 'status';
  title: string;
  body: string;
  /** Why the start or the last choice of the user failed. */
  problem?: string | false;
  /** The buttons for the next step, the best one first. */
  children: ReactNode;
}

/** Fills the window if the app can't open without the user's help. */
export function BootNotice({ role, title, body, problem, children }: BootNoticeProps) {
  return (
    <main className="qv-boot-notice">
      <div role={role}>
        <ZibboMascotIcon size={40} />
        <h1 className="qv-page-title">{title}</h1>
        <p className="qv-boot-notice-body">{body}</p>
        {problem && (
          <p role="alert" className="qv-notice qv-notice--danger">
            {problem}
          </p>
        )}
      </div>
      <div className="qv-boot-notice-actions">{children}</div>
      {/* Reports a sign-out that fails. */}
      <ToastHost />
    </main>
  );
}
