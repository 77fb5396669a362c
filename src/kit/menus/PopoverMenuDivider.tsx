export function PopoverMenuDivider() {
  // biome-ignore lint/a11y/useSemanticElements: a menu may not contain an <hr>
  return <div role="separator" className="qv-menu-divider" />;
}
