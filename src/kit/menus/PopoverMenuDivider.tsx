export function PopoverMenuDivider() {
  // biome-ignore lint/a11y/useSemanticElements: a menu may not contain a rule of the document
  return <div role="separator" className="qv-menu-divider" />;
}
