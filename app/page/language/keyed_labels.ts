/** Labels that a few controls show in place of what their markup says. */

import { locales, ZorvLanguageCatalog, ZorvReviewedLanguageKeys } from "./catalog.ts";

/** Each in the order of `locales`. */
export const rows: Record<string, string[]> = {
  vault_levels_amount: [
    "Target vault card level (cards 1–5)",
    "Nivel objetivo de la tarjeta de la Cámara (tarjetas 1–5)",
    "Niveau visé des cartes de l’Arche (cartes 1–5)",
    "Nível desejado do cartão da Arca (cartões 1–5)",
    "Zielstufe der Kammer-Karte (Karten 1–5)",
    "Doelniveau van de Vault-kaart (kaarten 1–5)",
  ],
  mayhem: ["Mayhem 1–20", "Mayhem 1–20", "Mayhem 1–20", "Mayhem 1–20", "Mayhem 1–20", "Mayhem 1–20"],
  mayhem_amount: [
    "Target Mayhem rank",
    "Rango de Mayhem objetivo",
    "Rang Mayhem visé",
    "Posto de Mayhem desejado",
    "Mayhem-Zielrang",
    "Doelrang voor Mayhem",
  ],
  level_amount: [
    "Target character level",
    "Nivel de personaje objetivo",
    "Niveau de personnage visé",
    "Nível de personagem desejado",
    "Zielstufe des Charakters",
    "Doelniveau van het personage",
  ],
  spec_amount: [
    "Target specialization level",
    "Nivel de especialización objetivo",
    "Niveau de spécialisation visé",
    "Nível de especialização desejado",
    "Zielstufe der Spezialisierung",
    "Doelniveau van de specialisatie",
  ],
  cash_amount: [
    "Cash added per join",
    "Dinero añadido por cada entrada",
    "Argent ajouté à chaque arrivée",
    "Dinheiro adicionado a cada entrada",
    "Geld je Beitritt",
    "Geld per deelname",
  ],
  eridium_amount: [
    "Eridium added per join",
    "Eridio añadido por cada entrada",
    "Éridium ajouté à chaque arrivée",
    "Erídio adicionado a cada entrada",
    "Eridium je Beitritt",
    "Eridium per deelname",
  ],
  keys_amount: [
    "Keys added per card (1–5) per join",
    "Llaves añadidas por tarjeta (1–5) y por entrada",
    "Clés ajoutées par carte (1–5) à chaque arrivée",
    "Chaves adicionadas por cartão (1–5) a cada entrada",
    "Schlüssel je Karte (1–5) und Beitritt",
    "Sleutels per kaart (1–5) per deelname",
  ],
  start: [
    "Start AFK Lobby",
    "Iniciar la sala AFK",
    "Démarrer le salon AFK",
    "Iniciar o lobby AFK",
    "AFK-Lobby starten",
    "AFK-lobby starten",
  ],
  stop: [
    "Stop AFK Lobby",
    "Detener la sala AFK",
    "Arrêter le salon AFK",
    "Parar o lobby AFK",
    "AFK-Lobby beenden",
    "AFK-lobby stoppen",
  ],
  openShift: ["Open SHiFT", "Abrir SHiFT", "Ouvrir SHiFT", "Abrir o SHiFT", "SHiFT öffnen", "SHiFT openen"],
  closeShift: [
    "Close SHiFT",
    "Cerrar SHiFT",
    "Fermer SHiFT",
    "Fechar o SHiFT",
    "SHiFT schließen",
    "SHiFT sluiten",
  ],
  restore: [
    "Close SHiFT / restore controls",
    "Cerrar SHiFT / recuperar los controles",
    "Fermer SHiFT / rétablir les commandes",
    "Fechar o SHiFT / restaurar os controles",
    "SHiFT schließen / Steuerung wiederherstellen",
    "SHiFT sluiten / besturing herstellen",
  ],
  walkthroughs: ["Walkthroughs", "Guías", "Guides", "Tutoriais", "Anleitungen", "Rondleidingen"],
  afkWalkthrough: [
    "AFK Lobby walkthrough",
    "Guía de la sala AFK",
    "Guide du salon AFK",
    "Tutorial do lobby AFK",
    "Anleitung zur AFK-Lobby",
    "Rondleiding AFK-lobby",
  ],
  pull: [
    "Load PC settings",
    "Cargar los ajustes del PC",
    "Charger les réglages du PC",
    "Carregar as configurações do PC",
    "PC-Einstellungen laden",
    "Pc-instellingen laden",
  ],
  refresh: [
    "Refresh bookmarks",
    "Actualizar marcadores",
    "Actualiser les favoris",
    "Atualizar favoritos",
    "Lesezeichen aktualisieren",
    "Bladwijzers vernieuwen",
  ],
  addPool: [
    "Add selected to loot",
    "Añadir la selección al botín",
    "Ajouter la sélection au butin",
    "Adicionar a seleção ao saque",
    "Auswahl zur Beute hinzufügen",
    "Selectie aan de buit toevoegen",
  ],
  addFixed: [
    "Add selected to guaranteed items",
    "Añadir la selección a los objetos garantizados",
    "Ajouter la sélection aux objets garantis",
    "Adicionar a seleção aos itens garantidos",
    "Auswahl zu den garantierten Gegenständen hinzufügen",
    "Selectie aan de gegarandeerde voorwerpen toevoegen",
  ],
  createFolder: [
    "Create folder",
    "Crear carpeta",
    "Créer un dossier",
    "Criar pasta",
    "Ordner erstellen",
    "Map maken",
  ],
  moveFolder: [
    "Move selected to folder",
    "Mover la selección a la carpeta",
    "Déplacer la sélection vers le dossier",
    "Mover a seleção para a pasta",
    "Auswahl in den Ordner verschieben",
    "Selectie naar map verplaatsen",
  ],
  folder: [
    "Folder path",
    "Ruta de la carpeta",
    "Chemin du dossier",
    "Caminho da pasta",
    "Ordnerpfad",
    "Mappad",
  ],
  count: [
    "Random delivery size",
    "Tamaño de la entrega aleatoria",
    "Taille de la livraison aléatoire",
    "Tamanho da entrega aleatória",
    "Größe der zufälligen Lieferung",
    "Grootte van de willekeurige levering",
  ],
  all: [
    "Send all selected items · password above 70",
    "Enviar todos los objetos seleccionados · contraseña a partir de 71",
    "Envoyer tous les objets sélectionnés · mot de passe au-delà de 70",
    "Enviar todos os itens selecionados · senha acima de 70",
    "Alle ausgewählten Gegenstände senden · Passwort ab 71",
    "Alle geselecteerde voorwerpen sturen · wachtwoord boven 70",
  ],
  random: [
    "Guaranteed items + random fill",
    "Objetos garantizados + relleno aleatorio",
    "Objets garantis + complément aléatoire",
    "Itens garantidos + complemento aleatório",
    "Garantierte Gegenstände + zufällige Auffüllung",
    "Gegarandeerde voorwerpen + willekeurige aanvulling",
  ],
  level: ["Max level", "Nivel máximo", "Niveau maximal", "Nível máximo", "Maximale Stufe", "Maximaal niveau"],
  spec: [
    "Max specialization rank",
    "Rango de especialización máximo",
    "Rang de spécialisation maximal",
    "Posto máximo de especialização",
    "Maximaler Spezialisierungsrang",
    "Maximale specialisatierang",
  ],
  sdu: [
    "Max SDUs · 3,225",
    "SDU al máximo · 3.225",
    "SDU au maximum · 3\u00a0225",
    "SDUs no máximo · 3.225",
    "Maximale SDUs · 3.225",
    "Maximale SDU’s · 3.225",
  ],
  cash: ["Max cash", "Dinero máximo", "Argent maximal", "Dinheiro máximo", "Maximales Geld", "Maximaal geld"],
  eridium: [
    "Max Eridium",
    "Eridio máximo",
    "Éridium maximal",
    "Erídio máximo",
    "Maximales Eridium",
    "Maximaal Eridium",
  ],
  keys: [
    "Max vault card keys · cards 1–5",
    "Máximo de llaves de las tarjetas de la Cámara · tarjetas 1–5",
    "Maximum de clés des cartes de l’Arche · cartes 1–5",
    "Máximo de chaves dos cartões da Arca · cartões 1–5",
    "Maximale Schlüssel der Kammer-Karten · Karten 1–5",
    "Maximale sleutels van de Vault-kaarten · kaarten 1–5",
  ],
  challenges: [
    "Complete non-UVHM challenges",
    "Completar los desafíos que no son de UVHM",
    "Terminer les défis hors UVHM",
    "Concluir os desafios que não são do UVHM",
    "Herausforderungen außer UVHM abschließen",
    "Uitdagingen buiten UVHM voltooien",
  ],
  uvhm: ["UVHM 1–7", "UVHM 1–7", "UVHM 1–7", "UVHM 1–7", "UVHM 1–7", "UVHM 1–7"],
  cosmetics: [
    "Cosmetics + vehicle unlocks",
    "Aspectos + vehículos desbloqueados",
    "Cosmétiques + véhicules débloqués",
    "Cosméticos + veículos liberados",
    "Kosmetik + Fahrzeuge freischalten",
    "Cosmetica + voertuigen ontgrendelen",
  ],
  loot: [
    "Send selected loot",
    "Enviar el botín seleccionado",
    "Envoyer le butin sélectionné",
    "Enviar o saque selecionado",
    "Ausgewählte Beute senden",
    "Geselecteerde buit sturen",
  ],
  auto_accept: [
    "Auto-accept SHiFT friends",
    "Aceptar automáticamente a los amigos de SHiFT",
    "Accepter automatiquement les amis SHiFT",
    "Aceitar amigos do SHiFT automaticamente",
    "SHiFT-Freunde automatisch annehmen",
    "SHiFT-vrienden automatisch accepteren",
  ],
  auto_kick: [
    "Kick after everyone on the connection finishes",
    "Expulsar cuando terminen todos los de la conexión",
    "Exclure quand tous les joueurs de la connexion ont terminé",
    "Expulsar quando todos na conexão terminarem",
    "Entfernen, sobald alle auf der Verbindung fertig sind",
    "Verwijderen zodra iedereen op de verbinding klaar is",
  ],
  cleanup_rewards: [
    "Clean reward loot and return originals",
    "Limpiar el botín de recompensa y devolver los originales",
    "Nettoyer le butin de récompense et rendre les originaux",
    "Limpar o saque de recompensa e devolver os originais",
    "Belohnungsbeute aufräumen und Originale zurückgeben",
    "Beloningsbuit opruimen en originelen teruggeven",
  ],
  counts: [
    "Guest joins: {session} this session · {lifetime} lifetime",
    "Entradas de invitados: {session} en esta sesión · {lifetime} en total",
    "Arrivées d’invités\u00a0: {session} pendant cette session · {lifetime} au total",
    "Entradas de convidados: {session} nesta sessão · {lifetime} no total",
    "Beitritte von Gästen: {session} in dieser Sitzung · {lifetime} insgesamt",
    "Deelnames van gasten: {session} deze sessie · {lifetime} in totaal",
  ],
  unavailable: [
    "unavailable",
    "no disponible",
    "indisponible",
    "indisponível",
    "nicht verfügbar",
    "niet beschikbaar",
  ],
};

/** Where the catalog speaks as the game does, it knows better; the slang is in the catalog alone. */
export function completeRows(): void {
  const reviewed = new Set(ZorvReviewedLanguageKeys);
  for (const row of Object.values(rows)) {
    const [english = ""] = row;
    const entry = ZorvLanguageCatalog[english];
    for (const [position, locale] of locales.entries()) {
      if (locale === "en") continue;
      const text = entry?.[locale];
      if (locale === "en-AU") row[position] = text || english;
      else if (text && reviewed.has(english)) row[position] = text;
    }
  }
}

/** The row of each element, by its id. */
const ids: Readonly<Record<string, string>> = {
  afkStart: "start",
  afkMobileStart: "start",
  afkStop: "stop",
  afkMobileStop: "stop",
  afkShiftOpen: "openShift",
  afkShiftClose: "closeShift",
  afkCloseShift: "restore",
  walkthroughHeaderBtn: "walkthroughs",
  afkWalkthroughBtn: "afkWalkthrough",
  afkPull: "pull",
  afkLoadBookmarks: "refresh",
  afkAddBookmarks: "addPool",
  afkAddGuaranteedBookmarks: "addFixed",
  bookmarkCreateFolderBtn: "createFolder",
  bookmarkMoveFolderBtn: "moveFolder",
};

/** The same for fields, whose labels show it. */
const fields: Readonly<Record<string, string>> = {
  afkAutoAccept: "auto_accept",
  afkAutoKick: "auto_kick",
  afkCleanupRewards: "cleanup_rewards",
  afkCount: "count",
  afkRandomCount: "count",
};

export function bindKeyedLabels(): void {
  for (const [id, key] of Object.entries(ids)) bind(document.getElementById(id), key);
  for (const box of document.querySelectorAll<HTMLElement>("[data-afk-boost], [data-afk]")) {
    const key = box.dataset.afkBoost || box.dataset.afk || "";
    labelText(box.closest("label"), box.closest(".afk-amount") ? `${key}_amount` : key);
  }
  for (const [id, key] of Object.entries(fields)) {
    labelText(document.getElementById(id)?.closest("label"), key);
  }
  for (const label of document.querySelectorAll(
    'label:is([for="bookmarkGroup"], [for="bookmarkFolderPath"])',
  )) {
    labelText(label, "folder");
  }
  for (const option of document.querySelectorAll<HTMLOptionElement>(":is(#afkMode, #afkLootMode) option")) {
    bind(option, option.value === "all" ? "all" : "random");
  }
}

const bind = (element: Element | null, key: string): void => element?.setAttribute("data-i18n", key);

/** Binds a label's words alone: the control inside it stays. */
function labelText(label: Element | null | undefined, key: string): void {
  for (const node of [...(label?.childNodes ?? [])]) {
    if (!(node instanceof Text) || !node.data.trim()) continue;
    const words = document.createElement("span");
    bind(words, key);
    node.replaceWith(words);
  }
}
