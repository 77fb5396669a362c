/**
 * KDE keeps windows that it doesn't manage above its own notifications, and under Wayland gives them no keys. In return it
 * leaves the managed ones without a frame when they want none.
 */
export const isKde = () => process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ?? false;
